/*
 * Checks that a blank id is ignored, and that clearing with sequence 1 leaves request 2 for the
 * same conversation pending. Clearing tells no listener, so two opens make two calls.
 */
import { expect, it } from 'vitest';
import { ChatOpenRequest } from './ChatOpenRequest';

it('keeps the newest request until that one was handled', () => {
  const request = new ChatOpenRequest();
  let told = 0;
  request.subscribe(() => told++);
  request.open('  ');
  expect([request.pending, told]).toEqual([undefined, 0]);
  request.open(' c ');
  const first = request.pending;
  request.open('c');
  request.clearIf('c', first?.sequence ?? 0);
  expect(request.pending).toEqual({ conversationId: 'c', sequence: 2 });
  request.clearIf('c', 2);
  expect([request.pending, told]).toEqual([undefined, 2]);
});
