import { vi } from 'vitest';

// Runs before each test file: the app's own stores start anew, though files share a thread.
vi.resetModules();
