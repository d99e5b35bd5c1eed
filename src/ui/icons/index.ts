export * from './general';
export * from './home';
export * from './icon';
export * from './subjects';
