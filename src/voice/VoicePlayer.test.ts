import { expect, test } from 'vitest';
import { Store } from '@/base';
import { SoundFocus } from '@/platform';
import { ChatMessage } from '@/service';
import { VoicePlayer } from './VoicePlayer';

class FakeSound {
  isOn = false;
  onended: HTMLAudioElement['onended'] = null;
  onerror: HTMLAudioElement['onerror'] = null;

  constructor(readonly url: string) {}

  async play() {
    if (this.url.includes('broken')) throw new Error('no such file');
    this.isOn = true;
  }

  pause() {
    this.isOn = false;
  }
}

class FakeChat extends Store<{ isOpen: boolean }> {
  constructor() {
    super({ isOpen: true });
  }

  get isOpen() {
    return this.state.isOpen;
  }

  close() {
    this.update({ isOpen: false });
  }
}

const note = (name: string, ids: object = {}) =>
  new ChatMessage({
    msgId: name,
    msgType: 'voice',
    content: { url: name && `https://a.example/${name}` },
    ...ids,
  });

function createPlayer() {
  const sounds: FakeSound[] = [];
  const said: string[] = [];
  const chat = new FakeChat();
  const player = new VoicePlayer({
    focus: new SoundFocus(),
    open(url) {
      const sound = new FakeSound(url);
      sounds.push(sound);
      return sound;
    },
    localFile: async () => undefined,
    toast: (message) => said.push(message),
  });
  return {
    player,
    chat,
    play: (message: ChatMessage) => player.playVoice(message, chat),
    said,
    heard: () => sounds.filter(({ isOn }) => isOn).map(({ url }) => url.slice(18)),
    sounds,
  };
}

test('one note plays at a time, until its end or a second tap', async () => {
  const { player, play, heard, sounds, chat } = createPlayer();
  await play(note('a'));
  await play(note(''));
  expect(heard()).toEqual(['a']);
  await play(note('b'));
  expect(heard()).toEqual(['b']);
  expect(player.isPlaying(note('a'))).toBe(false);
  await play(note('b'));
  expect(heard()).toEqual([]);

  await play(note('a'));
  sounds.at(-1)!.onended!.call({} as HTMLAudioElement, {} as Event);
  expect(player.state.playing).toBeNull();

  await play(note('b'));
  chat.close();
  expect(heard()).toEqual([]);
});

test('a note that can’t be played says so', async () => {
  const { player, play, said } = createPlayer();
  await play(note('broken'));
  expect(said).toEqual(['语音播放失败，请重试']);
  expect(player.state.playing).toBeNull();
});

test('a note that gets its id from the service meanwhile is still the one that plays', async () => {
  const { player, play } = createPlayer();
  await play(note('c_1', { clientMsgId: 'c_1', fromUid: 1 }));
  expect(player.isPlaying(note('m1', { clientMsgId: 'c_1', fromUid: 1 }))).toBe(true);
  expect(player.isPlaying(note('m2', { clientMsgId: 'c_1', fromUid: 2 }))).toBe(false);
});
