import { decodeJson, isMap } from '@/base';
import { ChinaCoord } from './ChinaCoord';

interface MapFrameEvents {
  onReady(): void;
  /** Where the user has moved the map to, in WGS-84. */
  onCenterChanged?(lat: number, lng: number): void;
  onMovingChanged?(isMoving: boolean): void;
}

interface Command {
  run: '__vemoMoveTo' | '__vemoSetMyLoc' | '__vemoClearMyLoc';
  args: number[];
}

/** The app's end of one map page. The page knows GCJ-02 only, everybody here WGS-84. */
export class MapFrame {
  isReady = false;

  constructor(
    private readonly send: (command: Command) => void,
    private readonly events: MapFrameEvents,
    private readonly zoom: number,
  ) {}

  moveTo(lat: number, lng: number): void {
    this.run('__vemoMoveTo', ...ChinaCoord.wgs84ToGcj02(lat, lng), this.zoom);
  }

  setMyLocation(lat?: number, lng?: number): void {
    if (lat === undefined || lng === undefined) this.run('__vemoClearMyLoc');
    else this.run('__vemoSetMyLoc', ...ChinaCoord.wgs84ToGcj02(lat, lng));
  }

  /** What the page says is not ours, so anything unknown is passed over. */
  onMessage(text: unknown): void {
    const message = typeof text === 'string' ? read(text) : undefined;
    if (!isMap(message)) return;
    const { type, value, lat, lng } = message;
    if (type === 'ready') {
      this.isReady = true;
      this.events.onReady();
    } else if (type === 'moving') {
      this.events.onMovingChanged?.(value === true);
    } else if (type === 'center' && typeof lat === 'number' && typeof lng === 'number') {
      this.events.onCenterChanged?.(...ChinaCoord.gcj02ToWgs84(lat, lng));
    }
  }

  private run(run: Command['run'], ...args: number[]): void {
    if (this.isReady && args.every(Number.isFinite)) this.send({ run, args });
  }
}

function read(text: string): unknown {
  try {
    return decodeJson(text);
  } catch {
    return undefined;
  }
}

/** Steers the map that it has been given to. Before that map is ready, and after it has gone, it does nothing. */
export class ChatLeafletMapController {
  private frame: MapFrame | undefined;

  /** The returned function takes the map away again. */
  attach(frame: MapFrame): () => void {
    this.frame = frame;
    return () => {
      if (this.frame === frame) this.frame = undefined;
    };
  }

  moveTo(lat: number, lng: number): void {
    this.frame?.moveTo(lat, lng);
  }

  setMyLocation(lat?: number, lng?: number): void {
    this.frame?.setMyLocation(lat, lng);
  }
}
