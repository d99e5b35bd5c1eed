import { type JsonMap, textOf } from '@/base';
import { AppConfig } from '@/service';
import { type VemoShareContent, VemoShareSheet } from '@/ui';
import { authorName, momentIdOf, picturesOf } from '../model/readMoment';

export const MomentShareHelper = {
  /** Lets the moment leave the feed. Ends when the sheet has closed. */
  openShareSheet(moment: JsonMap): Promise<void> {
    return VemoShareSheet.show(MomentShareHelper.shareContentFor(moment));
  },

  shareContentFor(moment: JsonMap): VemoShareContent {
    const imageUrls = [...new Set(picturesOf(moment))];
    // Other apps take no other characters for sure.
    const id = momentIdOf(moment).replace(/[^\w-]/g, '');
    return {
      imageUrl: imageUrls[0],
      imageUrls,
      text: MomentShareHelper.buildShareText(moment),
      fileName: id && `moment_${id}.jpg`,
    };
  },

  buildShareText(moment: JsonMap): string {
    const name = authorName(moment).trim();
    const content = textOf(moment.content).trim();
    const location = textOf(moment.location).trim();
    return [
      name ? `【澜朵圈 · ${name}】` : '【澜朵圈】',
      ...(content ? [content] : []),
      ...(location ? [`📍 ${location}`] : []),
      '',
      `来自 澜朵 · ${AppConfig.apiBase}`,
    ].join('\n');
  },
};
