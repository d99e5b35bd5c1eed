/*
 * Adds locations to the chat: importing it registers the bubble with its tap, and the composer's
 * tool for sending a place.
 */
import { longToastMs } from '@/base';
import { registerMessageKind } from '@/bubbles';
import { type ComposerStore, registerTools } from '@/composer';
import { nav } from '@/nav';
import type { ChatMessage } from '@/service';
import { sessionEpoch } from '@/session';
import { VemoToast } from '@/ui';
import { LocationBubble } from './bubble/LocationBubble';
import { isPlace } from './map/ChinaCoord';

registerMessageKind('location', { Bubble: LocationBubble, look: 'card', open: openLocation });
registerTools({ location: pickAndSendLocation });

async function openLocation(message: ChatMessage): Promise<void> {
  const { locationLat: lat, locationLng: lng, locationName: name, locationAddress: address } = message;
  // Coordinates that aren't a place end in a notice, so the map page isn't opened with them.
  if (!isPlace(lat, lng)) return VemoToast.showSnackBar('无效的位置');
  await nav.open('location-view', { lat, lng, name, address });
}

async function pickAndSendLocation(composer: ComposerStore): Promise<void> {
  if (!composer.mayPost()) return;
  // Picking and sending can both outlast the session. The epoch is compared after each wait, so a
  // place isn't posted, nor an error shown, in another session.
  const epoch = sessionEpoch();
  const place = await nav.open('location-pick');
  if (!place || epoch !== sessionEpoch()) return;
  const error = (await composer.post('location', place, {}, { isRequest: true })?.outcome)?.error;
  if (error && epoch === sessionEpoch()) VemoToast.show(error, longToastMs);
}
