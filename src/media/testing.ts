export * from './album/FakePhotoLibrary';
export * from './camera/FakeCamera';
