export * from './FakeClock';
