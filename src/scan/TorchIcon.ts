/*
 * Builds two icons from one shared outline, so their shapes match.
 */
import { icon } from '@/ui';

const outline = 'M7.5 3h9v4.2L14 10.5V21h-4V10.5L7.5 7.2Z';

export const TorchIcon = icon(`${outline}M7.5 7.2h9M12 13v2`);
export const TorchLitIcon = icon(outline, outline);
