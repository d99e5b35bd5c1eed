import { isMap, type JsonValue, lineOf, listOf, textOf } from '@/base';
import { apiClient } from '@/service';

export interface Device {
  name: string;
  isDesktop: boolean;
  isCurrent: boolean;
  /** As the service writes times. */
  signedInAt: string;
}

const nothing = () => {};

/** What the service knows of the user's sign-ins. */
export const desktopLogin = {
  /** The name of the computer that shows the ticket. */
  deviceOf: (ticket: string): Promise<string> =>
    apiClient.get('/api/login/pcTicket', { ticket }, (data) =>
      isMap(data) ? lineOf(data.device_name).trim() : '',
    ),

  confirm: (ticket: string): Promise<void> => apiClient.post('/api/login/pcConfirm', { ticket }, nothing),

  signOut: (): Promise<void> => apiClient.post('/api/login/pcLogout', {}, nothing),

  devices: (): Promise<Device[]> => apiClient.get('/api/login/devices', {}, readDevices),
};

function readDevices(data: JsonValue): Device[] {
  return listOf(data)
    .filter(isMap)
    .map((device) => ({
      name: lineOf(device.device_name).trim(),
      isDesktop: device.is_desktop === true,
      isCurrent: device.is_current === true,
      signedInAt: textOf(device.signed_in_at),
    }));
}
