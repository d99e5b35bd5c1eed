/** A group chat with two messages and no service, on which composer.spec.ts tries the composer in a real browser. */
import { useStore } from '@/base';
import { Composer, createComposer, openMessageMenu, registerTools } from '@/composer';
import { FakeHost } from '@/composer/testing';
import { NavHost } from '@/nav';
import { ChatMessage } from '@/service';
import { outbox } from '@/session';
import { PageFallback, ToastHost, useLongPress } from '@/ui';
import '@/ui/theme.css';
import { createRoot } from 'react-dom/client';

const host = new FakeHost('group');
const composer = createComposer(host);
// The tools do nothing when chosen; they are there so that the sheet has buttons to show.
registerTools({ album() {}, location() {} });
// Nothing answers a sent message here, so what enters the outbox is put straight into the host's
// list, where the chat and the tests find it. It must listen before the first text is sent.
outbox.listen((event, message) => event === 'added' && host.addPending(message));
const createdAt = '2026-05-01T08:00:00Z';
// The tests skip exactly two messages when they read what was sent, so one more here would count
// as sent.
host.addPending(
  new ChatMessage({ msgId: 'm1', fromUid: 2, content: { text: '周六八点见[微笑]' }, createdAt }),
);
host.addPending(new ChatMessage({ msgId: 'm2', fromUid: 1, content: { text: '好的' }, createdAt }));

function Row({ message }: { message: ChatMessage }) {
  const press = useLongPress((point) => void openMessageMenu(message, point, composer));
  return (
    <p {...press} style={{ width: 200, padding: 12, userSelect: 'none' }}>
      {message.text}
    </p>
  );
}

function Chat() {
  const messages = useStore(host, (state) => state.messages);
  return (
    <div style={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <main style={{ flex: 1, minHeight: 0, overflow: 'auto' }}>
        <button type="button" onClick={() => composer.dismiss()}>
          空白处
        </button>
        {messages.map((message) => (
          <Row key={message.msgId} message={message} />
        ))}
      </main>
      <Composer composer={composer} />
    </div>
  );
}

createRoot(document.getElementById('root') as HTMLElement).render(
  <>
    <NavHost root={<Chat />} fallback={PageFallback} />
    <ToastHost />
  </>,
);
// Hands out the very objects that the page runs on, so a change made through `window.host` reaches
// the chat.
Object.assign(window, { composer, host });
