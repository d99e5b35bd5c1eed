// Runs on the audio thread, as a file of its own that the browser loads as it stands.

const framesAtOnce = 1024;

/** Hands on what it hears: two channels, sample by sample in turns. */
class CaptureSound extends AudioWorkletProcessor {
  samples = new Float32Array(2 * framesAtOnce);
  length = 0;

  process([[left, right] = []]) {
    if (!left) return true;
    for (let frame = 0; frame < left.length; frame++) {
      this.samples[this.length++] = left[frame];
      this.samples[this.length++] = right[frame];
      if (this.length === this.samples.length) {
        this.port.postMessage(this.samples);
        this.length = 0;
      }
    }
    return true;
  }
}

registerProcessor('capture-sound', CaptureSound);
