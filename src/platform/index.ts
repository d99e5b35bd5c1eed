export * from './Database';
export * from './HostBridge';
export * from './HttpTransport';
export * from './ImageCodec';
export * from './Lifecycle';
export * from './LocalFile';
export * from './Preferences';
export * from './Socket';
