/** The addresses of the pages that draw maps, to be shown in frames without an origin. */
declare module 'virtual:map-frames' {
  export const leafletFrame: string;
  export const glFrame: string;
}
