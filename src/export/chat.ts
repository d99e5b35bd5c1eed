/*
 * Importing this module is what registers the export action.
 */
import { registerSelectionActions } from '@/chat';
import { exportMessages } from './exportMessages';

registerSelectionActions({ export: exportMessages });
