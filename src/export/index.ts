export { courseRecordStore } from './records/CourseRecordStore';
