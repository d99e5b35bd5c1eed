/** A picture as plain numbers: red, green, blue and alpha of each pixel, row by row. `ImageData` is one. */
export interface Pixels {
  readonly data: Uint8ClampedArray;
  readonly width: number;
  readonly height: number;
}
