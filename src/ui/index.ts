export * from './AppBar';
export * from './Button';
export * from './Page';
