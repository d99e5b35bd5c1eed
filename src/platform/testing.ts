export * from './fakes/FakeHostBridge';
export * from './fakes/FakeImageCodec';
export * from './fakes/FakeLifecycle';
export * from './fakes/FakeSocket';
export * from './fakes/FakeTransport';
export * from './fakes/MemoryDatabases';
export * from './MemoryPreferences';
