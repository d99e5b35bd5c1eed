import type { HostBridge, Placemark, Position, PositionRefusal } from './HostBridge';
import { isInsecureAddress } from './insecureAddress';

const timeoutMs = 20_000;

export class DevicePosition {
  constructor(private readonly host: HostBridge) {}

  /** Where the device is, or was last. Undefined when it can't tell. Never fails. */
  async locate(): Promise<Position | PositionRefusal | undefined> {
    try {
      if (this.host.has('host/position'))
        return (await this.host.invoke('host/position', 'locate', { timeoutMs })) ?? undefined;
      return isInsecureAddress() ? 'insecure' : await locateByBrowser();
    } catch {
      return undefined;
    }
  }

  /** Nothing in a plain browser. */
  async placemarks(position: Position, locale: string): Promise<readonly Placemark[]> {
    if (!this.host.has('host/position')) return [];
    return this.host.invoke('host/position', 'placemarks', { ...position, locale });
  }

  /** False when only the user can find the way there. */
  async openSettings(): Promise<boolean> {
    if (!this.host.has('host/position')) return false;
    await this.host.invoke('host/position', 'openSettings', undefined);
    return true;
  }
}

async function locateByBrowser(): Promise<Position | PositionRefusal | undefined> {
  try {
    return await ask({ enableHighAccuracy: true, timeout: timeoutMs });
  } catch (error) {
    if (!(error instanceof GeolocationPositionError)) throw error;
    if (error.code === error.PERMISSION_DENIED) return whyDenied();
    return ask({ maximumAge: Number.POSITIVE_INFINITY, timeout: 1000 });
  }
}

function ask(options: PositionOptions): Promise<Position> {
  return new Promise((resolve, reject) => {
    const take = ({ coords: { latitude: lat, longitude: lng } }: GeolocationPosition) =>
      resolve({ lat, lng });
    navigator.geolocation.getCurrentPosition(take, reject, options);
  });
}

/** A browser that may tell the position, and yet is refused it, belongs to a device that tells nobody. */
async function whyDenied(): Promise<PositionRefusal> {
  const permission = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined);
  return permission?.state === 'granted' ? 'off' : permission?.state === 'prompt' ? 'denied' : 'blocked';
}
