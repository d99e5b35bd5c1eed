/*
 * Importing this module is enough to give the composer its media tools and the session its warming
 * of message pictures.
 */
import { registerTools } from '@/composer';
import { chatMediaCache } from '@/media';
import { sessionSlots } from '@/session';
import { pickAndSendCamera, pickAndSendFile, pickAndSendImages } from './sendMedia';

registerTools({ album: pickAndSendImages, camera: pickAndSendCamera, file: pickAndSendFile });
sessionSlots.warmMessageMedia = (messages) => chatMediaCache.warmMessages(messages);
