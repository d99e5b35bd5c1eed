export * from './clock';
export * from './FrameStore';
export * from './json';
export * from './log';
export * from './Store';
export * from './text';
export * from './time';
export * from './useStore';
