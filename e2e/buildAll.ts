import { build, buildTestPages } from '../scripts/tasks.mjs';

/** Runs once before the tests, so that they never see an older app. */
export default function buildAll(): void {
  build();
  buildTestPages();
}
