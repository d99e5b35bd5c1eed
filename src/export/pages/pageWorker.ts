/*
 * The worker's side of PageCapture: start() sets the format and makes the painter, draw() collects
 * full sheets, and finish() adds the last one and writes the file.
 */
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
/**
 * Never emptied, so one worker makes one document.
 */
const sheets: Blob[] = [];

const functions = {
  start(given: Start): void {
    format = given.format;
    // Word gets PNG because writeDocx() names and declares its pictures so.
    const encoding = format === 'pdf' ? { type: 'image/jpeg', quality: 0.88 } : { type: 'image/png' };
    painter = new PagePainter(given.pictures, encoding);
  },

  async draw(rows: readonly CaptureRow[]): Promise<void> {
    sheets.push(...(await painter.add(rows)));
  },

  /** The file with all that was drawn. */
  async finish(title: string): Promise<Blob> {
    sheets.push(...(await painter.finish()));
    return format === 'pdf' ? writePdf(sheets, title) : writeDocx(sheets, title);
  },
};

export type PageFunctions = typeof functions;

answerCalls(functions);
