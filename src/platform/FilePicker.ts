import { type LocalFile, localFile } from './LocalFile';

export interface PickOptions {
  /** As in an input's `accept`, such as "image/*". Anything without it. */
  accept?: string;
  multiple?: boolean;
  /** Takes a new picture or video where the device has a camera. */
  camera?: boolean;
}

export interface FilePicker {
  /** Lets the user choose files; none when they leave without. Works inside a tap only. */
  pickFiles(options?: PickOptions): Promise<LocalFile[]>;
}

export const filePicker: FilePicker = {
  pickFiles: ({ accept = '', multiple = false, camera = false } = {}) =>
    new Promise((resolve) => {
      const input = document.createElement('input');
      Object.assign(input, { type: 'file', accept, multiple, hidden: true });
      if (camera) input.capture = 'environment';
      const finish = () => {
        input.remove();
        resolve(Array.from(input.files ?? [], (file) => localFile(file)));
      };
      input.addEventListener('change', finish);
      input.addEventListener('cancel', finish);
      // Some browsers forget an input that stands outside the page while the user chooses.
      document.body.append(input);
      input.click();
    }),
};
