/*
 * Creates the single `Navigator` that importers of `nav` share, since modules run once.
 */
import { Navigator } from './Navigator';

export const nav = new Navigator();
