export type { ChatImageEditDocument } from './editor/ChatImageEditDocument';
export { ChatImageEditExport } from './editor/ChatImageEditExport';
export type { ChatImageEditResult } from './editor/ImageEditorStore';
export { openImageEditor } from './editor/openImageEditor';
