/*
 * Importing this module gives the composer's card tool its action.
 */
import { registerTools } from '@/composer';
import { pickAndSendCards } from './sendCards';

registerTools({ card: pickAndSendCards });
