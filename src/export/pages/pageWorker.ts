import { answerCalls } from '@/base';
import type { CaptureRow } from './CaptureRow';
import { PagePainter } from './PagePainter';
import { writeDocx } from './writeDocx';
import { writePdf } from './writePdf';

interface Start {
  format: 'pdf' | 'word';
  pictures: ReadonlyMap<string, Blob>;
}

let painter: PagePainter;
let format: Start['format'];
const sheets: Blob[] = [];

const functions = {
  start(given: Start): void {
    painter = new PagePainter(given.pictures);
    format = given.format;
  },

  async draw(rows: readonly CaptureRow[]): Promise<void> {
    const encoding = format === 'pdf' ? { type: 'image/jpeg', quality: 0.88 } : { type: 'image/png' };
    sheets.push(...(await painter.draw(rows, encoding)));
  },

  /** The file with all that was drawn. */
  finish(title: string): Promise<Blob> | Blob {
    return format === 'pdf' ? writePdf(sheets, title) : writeDocx(sheets, title);
  },
};

export type PageFunctions = typeof functions;

answerCalls(functions);
