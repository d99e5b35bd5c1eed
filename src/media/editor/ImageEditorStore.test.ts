/*
 * Tests the editor's store together with EditorTouch, without a browser canvas or a worker. Every
 * test calls open, which builds a store on a mocked renderer and mocked prompts, gives it a canvas
 * size and loads a picture of known size. The tests then act as a user would, through touches and
 * the store's methods, and look at the document, the undo steps and the calls to the mocks. Canvas
 * and image coordinates differ throughout: a canvas point (x, y) is the image point (2x, 2(y -
 * 100)) as long as nothing is zoomed, turned or resized.
 */
import { describe, expect, test, vi } from 'vitest';
import { settle } from '@/base/testing';
import { localFile } from '@/platform';
import { type ChatImageEditDocument, editDocument } from './ChatImageEditDocument';
import { EditorTouch } from './EditorTouch';
import type { Point } from './geometry';
import { type ChatEditorTool, ImageEditorStore } from './ImageEditorStore';

/**
 * Shared by all tests. Its content doesn't matter, since the size comes from a mocked prompt.
 */
const file = localFile(new Blob(), 'photo.jpg');
const at = (x: number, y: number): Point => ({ x, y });

/** A picture of 800 × 600 shown at half its size, from (0, 100) to (400, 400). */
async function open(initial?: ChatImageEditDocument) {
  const renderer = {
    show: vi.fn(async () => {}),
    prepareMosaic: vi.fn(),
    render: vi.fn(async (_document: ChatImageEditDocument) => localFile(new Blob(), 'edited.png')),
    close: vi.fn(),
  };
  // The answers are those of a willing user; a test that needs another one replaces it. The spaces
  // around the text let a test see that they are cut off.
  const prompts = {
    readSize: vi.fn(
      async (): Promise<{ width: number; height: number } | undefined> => ({
        width: 800,
        height: 600,
      }),
    ),
    pickEmoji: vi.fn(async (): Promise<string | undefined> => '🐶'),
    writeText: vi.fn(async (): Promise<string | undefined> => ' 你好 '),
    tell: vi.fn(),
  };
  const editor = new ImageEditorStore(file, initial, renderer, prompts);
  // Measuring by length replaces real fonts, so hit areas are the same on every machine.
  const touch = new EditorTouch(editor, (text, fontSize) => ({
    width: text.length * fontSize,
    height: fontSize,
  }));
  // The picture of 800 by 600 fits a canvas of 400 by 500 at half size. It is then 300 high, which
  // leaves 100 above and 100 below.
  editor.resize({ width: 400, height: 500 });
  await editor.load();
  // With a single point there is no move at all, just down and up at the same place: a tap.
  const drag = (...points: Point[]) => {
    touch.down(1, points[0]!);
    for (const point of points.slice(1)) touch.move(1, [point]);
    touch.up(1, points.at(-1)!);
  };
  // A function, because edits replace the document in the state; a value read once would go stale.
  const document = () => editor.state.document;
  return { editor, touch, drag, document, renderer, prompts };
}

describe('tools', () => {
  test.each<[ChatEditorTool[], ChatEditorTool]>([
    [['text'], 'text'],
    [['text', 'text'], 'doodle'],
    [['doodle'], 'doodle'],
    [['crop', 'crop'], 'doodle'],
    [['mosaic', 'crop'], 'crop'],
  ])('pressing %j leads to %s', async (pressed, tool) => {
    const { editor, prompts } = await open();
    // The eraser is switched on first, so the check below shows that pressing tools puts it away.
    editor.toggleEraser();
    for (const one of pressed) editor.setTool(one);
    expect(editor.state).toMatchObject({ tool, eraser: false });
    // Pressing text twice still shows the hint a single time, since the second press leaves the
    // tool.
    expect(prompts.tell).toHaveBeenCalledTimes(pressed.includes('text') ? 1 : 0);
  });

  test('a document of another file is ignored', async () => {
    // Made for another file object, so its quarter turn must not show up on this picture.
    const other = editDocument(localFile(new Blob()), { rotationQuarter: 1 });
    expect((await open(other)).document().rotationQuarter).toBe(0);
    const own = editDocument(file, { rotationQuarter: 1 });
    expect((await open(own)).document()).toBe(own);
  });

  test('a selected text takes colour and size, with a step back only for a change', async () => {
    const { editor, drag, document } = await open();
    editor.setTool('text');
    drag(at(200, 250));
    // The touch doesn't wait for the text dialog, so its answer has to arrive before the document
    // is looked at.
    await settle();
    expect(document().textOverlays).toEqual([
      { text: '你好', position: at(400, 300), color: 0xfffa5151, fontSize: 48 },
    ]);
    const steps = () => editor.state.undoStack.length;
    // The text already has this colour, and 48.4 counts as its present size of 48. Neither adds to
    // the one step that came from placing the text.
    editor.pickColor(0xfffa5151);
    editor.setTextFontSize(48.4);
    expect(steps()).toBe(1);
    editor.pickColor(0xff000000);
    // A real change of colour and one of size take a step each, from 1 to 3. The size stops at
    // 120.
    editor.setTextFontSize(500);
    expect(steps()).toBe(3);
    expect(document().textOverlays[0]).toMatchObject({ color: 0xff000000, fontSize: 120 });
  });
});

describe('steps back', () => {
  test('reach 40 strokes, and end where a new stroke begins', async () => {
    const { editor, drag, document } = await open();
    for (let stroke = 0; stroke < 45; stroke++) drag(at(50, 200), at(80, 200));
    // More undos than there are steps: of 45 strokes the last 40 can be taken back, so 5 remain.
    for (let step = 0; step < 50; step++) editor.undo();
    expect(document().doodleStrokes).toHaveLength(5);
    editor.redo();
    expect(document().doodleStrokes).toHaveLength(6);
    drag(at(50, 200));
    expect(editor.state.redoStack).toEqual([]);
  });

  test('a stroke that is undone while the finger is down does not grow into the one before', async () => {
    const { editor, drag, touch, document } = await open();
    drag(at(50, 200), at(80, 200));
    const before = document();
    touch.down(1, at(100, 300));
    // Takes away the stroke that has just begun. The finger is still down, and the last stroke is
    // now the finished one, which must stay the same object.
    editor.undo();
    touch.move(1, [at(150, 300)]);
    expect(document()).toBe(before);
  });
});

describe('touches', () => {
  test('a tap with the pen leaves a dot; beside the picture nothing is drawn', async () => {
    const { drag, document } = await open();
    // The finger comes down above the picture, which starts at y = 100. Moving onto it later
    // doesn't begin a stroke.
    drag(at(200, 50), at(200, 200));
    expect(document().doodleStrokes).toEqual([]);
    drag(at(200, 200));
    expect(document().doodleStrokes).toEqual([
      { points: [at(400, 200), at(400, 200)], color: 0xfffa5151, width: 8 },
    ]);
  });

  test('a second finger takes over from one that draws', async () => {
    const { touch, document } = await open();
    touch.down(1, at(50, 200));
    // 50 pixels are more than the slop, so the second finger starts a stroke of its own instead of
    // a pinch.
    touch.move(1, [at(100, 200)]);
    touch.down(2, at(300, 300));
    // The first finger is no longer followed, so this place is missing from its stroke.
    touch.move(1, [at(150, 200)]);
    touch.move(2, [at(310, 300)]);
    expect(document().doodleStrokes.map(({ points }) => points)).toEqual([
      [at(100, 200), at(200, 200)],
      [at(600, 400), at(620, 400)],
    ]);
  });

  test('two fingers that come down together zoom and leave no trace', async () => {
    const { editor, touch, document } = await open();
    const before = document();
    touch.down(1, at(150, 250));
    // The first finger hasn't moved, so this starts a pinch with a spread of 100 and drops the dot
    // already drawn.
    touch.down(2, at(250, 250));
    touch.move(1, [at(100, 250)]);
    touch.move(2, [at(300, 250)]);
    touch.up(1, at(100, 250));
    // The pinch ended when the first finger was lifted, so this move must not change the zoom.
    touch.move(2, [at(10, 250)]);
    touch.up(2, at(10, 250));
    expect(document()).toBe(before);
    expect(editor.state.undoStack).toEqual([]);
    // The spread grew from 100 to 200, which doubles the scale of 0.5. The point midway between
    // the fingers still shows the middle of the image.
    expect(editor.layout!.scale).toBe(1);
    expect(editor.layout!.viewToImage(at(200, 250))).toEqual(at(400, 300));
  });

  test.each([
    [55, 1],
    [56, 0],
  ])('with the text tool, a finger lifted %d px away opens %d dialogs', async (away, count) => {
    const { editor, drag, prompts } = await open();
    editor.setTool('text');
    drag(at(100, 200), at(100 + away, 200));
    expect(prompts.writeText).toHaveBeenCalledTimes(count);
  });

  test('a pending emoji is placed with each tap, also on another sticker', async () => {
    const { editor, drag, document } = await open();
    await editor.prepareSticker();
    drag(at(200, 200));
    // Five pixels away it lands on the first sticker, yet it places a second one instead of
    // selecting the first.
    drag(at(205, 200));
    expect(document().stickerOverlays.map(({ position }) => position)).toEqual([at(400, 200), at(410, 200)]);
    expect(editor.state.selectedSticker).toBe(1);
  });

  test('a sticker follows the finger and stops at the edge', async () => {
    const sticker = { emoji: '🐶', position: at(400, 300) };
    const { editor, drag, document, prompts } = await open(
      editDocument(file, { stickerOverlays: [sticker] }),
    );
    // The user picks nothing, but the sticker tool is in hand afterwards, which the drags below
    // need.
    prompts.pickEmoji.mockResolvedValue(undefined);
    await editor.prepareSticker();
    // The sticker's middle is at (200, 250) on the canvas, 10 left of the finger. Moved by 100, it
    // lies at 300, which is 600 in the image.
    drag(at(210, 250), at(310, 250));
    expect(document().stickerOverlays[0]!.position).toEqual(at(600, 300));
    // Far beyond the picture's right edge, so the sticker ends at 800, the width of the image.
    drag(at(310, 250), at(900, 250));
    expect(document().stickerOverlays[0]!.position).toEqual(at(800, 300));
    expect(editor.state.undoStack).toHaveLength(2);
  });

  test('the eraser takes one step back and reaches what lies between two places of the finger', async () => {
    const { editor, drag, document } = await open();
    drag(at(200, 120), at(200, 380));
    editor.toggleEraser();
    // Goes from 100 to 300 in a single move. Neither end is near the line at x = 200, so it is cut
    // in two by the steps in between.
    drag(at(100, 250), at(300, 250));
    expect(document().doodleStrokes).toHaveLength(2);
    // One step for the line and one for the whole pass of the eraser.
    expect(editor.state.undoStack).toHaveLength(2);
  });
});

describe('crop mode', () => {
  test('left without a touch it changes nothing', async () => {
    const { editor, document } = await open();
    editor.setTool('crop');
    expect(editor.state.cropRect).toEqual({ left: 0, top: 100, right: 400, bottom: 400 });
    editor.setTool('crop');
    // A selection of the whole picture is not stored as a crop, and so leaves no undo step either.
    expect(document().cropRectNormalized).toBeUndefined();
    expect(editor.state.undoStack).toEqual([]);
  });

  test('after a turn, and on a canvas of another size, the whole picture is selected', async () => {
    const { editor } = await open();
    editor.setTool('crop');
    editor.rotate();
    // Turned, the picture is 600 by 800 and fits at 0.625, which makes it 375 by 500 with 12.5
    // free on each side.
    expect(editor.state.cropRect).toEqual({ left: 12.5, top: 0, right: 387.5, bottom: 500 });
    editor.resize({ width: 300, height: 500 });
    // Now the width is the limit: at 0.5 the picture is 300 by 400, with 50 above and below.
    expect(editor.state.cropRect).toEqual({ left: 0, top: 50, right: 300, bottom: 450 });
    editor.undo();
    expect(editor.state.cropRect).toEqual(editor.layout!.displayRect);
  });
});

describe('finishing', () => {
  test('crops to what is still selected, and twice in a row exports once', async () => {
    const { editor, drag, renderer } = await open();
    editor.setTool('crop');
    // Pulls the top left corner to the middle of the width, so the left half is cut off and left
    // becomes 0.5.
    drag(at(0, 100), at(200, 100));
    // The second call comes while the first is still exporting. It gives undefined and doesn't
    // reach the renderer.
    const results = await Promise.all([editor.finish(), editor.finish()]);
    expect(renderer.render).toHaveBeenCalledOnce();
    expect(renderer.render.mock.calls[0]![0].cropRectNormalized).toEqual({
      left: 0.5,
      top: 0,
      right: 1,
      bottom: 1,
    });
    const written = results[0]!.file;
    // The result carries a fresh document of the written file, without the edits that are now part
    // of its pixels.
    expect(results).toEqual([{ file: written, document: editDocument(written) }, undefined]);
    expect(await editor.finish()).toBeUndefined();
  });

  test('a failure is told, and the user can try again', async () => {
    const { editor, renderer, prompts } = await open();
    // Fails a single time, so the second finish shows that the editor is usable again after an
    // error.
    renderer.render.mockRejectedValueOnce(new Error('无法读取图片'));
    expect(await editor.finish()).toBeUndefined();
    expect(prompts.tell).toHaveBeenCalledWith('导出失败：无法读取图片');
    expect(await editor.finish()).toBeDefined();
  });

  test('an unreadable picture has nothing to finish', async () => {
    const { editor, renderer, prompts } = await open();
    prompts.readSize.mockResolvedValue(undefined);
    // Loads a second time, as open has already loaded the picture with a valid size.
    await editor.load();
    expect(editor.state.loadFailed).toBe(true);
    await editor.finish();
    expect(renderer.render).not.toHaveBeenCalled();
  });
});
