export * from './general';
export * from './icon';
export * from './subjects';
