import { isMap, type JsonMap, type JsonValue, listOf, requiredMap } from '@/base';
import type { Parser } from './ApiClient';

// How the data of a reply is read. Data that doesn't fit fails the call with a `ParseError`. Where the data must be
// an object and can't be absent, `requiredMap` reads it.

/** The data doesn't matter. */
export const nothing = (): void => {};

/** An object; empty when absent. */
export const mapResult = (data: JsonValue): JsonMap => (data === null ? {} : requiredMap(data));

/** The data doesn't matter, but has to be an object or absent. */
export const nothingInMap = (data: JsonValue): void => {
  mapResult(data);
};

/** An object; empty when it is anything else. */
export const mapOrEmpty = (data: unknown): JsonMap => (isMap(data) ? data : {});

/** A list of objects; empty when absent. */
export const listOfMaps = (data: unknown): JsonMap[] => listOf(data).map((item) => requiredMap(item, 'item'));

export const model =
  <T>(read: (map: JsonMap) => T): Parser<T> =>
  (data) =>
    read(requiredMap(data));

export const listOfModels =
  <T>(read: (map: JsonMap) => T): Parser<T[]> =>
  (data) =>
    listOfMaps(data).map((map) => read(map));
