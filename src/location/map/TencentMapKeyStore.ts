import { firstOf, type JsonMap, Store, textOf } from '@/base';
import { mapServices } from './mapServices';

interface MapKeyState {
  /** Never replaced by an empty one. Without a key the plain map is used. */
  jsKey: string;
  enabled: boolean;
}

/** The map service's browser key. It lives as long as the page, whoever signs in. */
export class TencentMapKeyStore extends Store<MapKeyState> {
  /** The key holds until the service gives one. */
  constructor(jsKey: string) {
    super({ jsKey, enabled: false });
  }

  /** Takes in what the service says about its maps. */
  apply(status: JsonMap): void {
    const isEnabled = status.enabled === true || status.enabled === 1;
    const given = textOf(firstOf(status, 'js_key', 'key')).trim();
    const jsKey = given || this.state.jsKey;
    this.update({ jsKey, enabled: isEnabled || jsKey !== '' });
  }
}

export const tencentMapKeyStore = new TencentMapKeyStore(mapServices.key);
