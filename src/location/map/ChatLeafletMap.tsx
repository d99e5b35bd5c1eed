import { glFrame, leafletFrame } from 'virtual:map-frames';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStore } from '@/base';
import { Spinner } from '@/ui';
import css from './ChatLeafletMap.module.css';
import { ChinaCoord } from './ChinaCoord';
import { type ChatLeafletMapController, MapFrame } from './MapFrame';
import { tencentMapKeyStore } from './TencentMapKeyStore';

interface ChatLeafletMapProps {
  controller: ChatLeafletMapController;
  /** The centre to begin with, in WGS-84. Later ones go through the controller. */
  lat: number;
  lng: number;
  zoom?: number;
  /** Marks the centre. */
  showCenterPin?: boolean;
  interactive?: boolean;
  onReady: () => void;
  onCenterChanged?: (lat: number, lng: number) => void;
  onMovingChanged?: (isMoving: boolean) => void;
}

/** Only a key of this form may become a part of a page. */
const keyForm = /^[A-Z0-9]{5}(-[A-Z0-9]{5}){5}$/;

/** A page of ours speaks while it is still loading, so one that stays silent after that isn't there. */
const patienceMs = 1000;

/** A map that people can move. Which one depends on whether the map service has given a key. */
export function ChatLeafletMap(props: ChatLeafletMapProps) {
  const jsKey = useStore(tencentMapKeyStore, (state) => state.jsKey);
  const key = keyForm.test(jsKey) ? jsKey : '';
  return <Frame key={key} mapKey={key} {...props} />;
}

function Frame({ mapKey, controller, zoom = 16, ...props }: ChatLeafletMapProps & { mapKey: string }) {
  const { showCenterPin = true, interactive = true } = props;
  const iframe = useRef<HTMLIFrameElement>(null);
  const hasSpoken = useRef(false);
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  const [address] = useState(() => {
    const [lat, lng] = ChinaCoord.wgs84ToGcj02(props.lat, props.lng);
    const values = { lat, lng, zoom, pin: showCenterPin, interactive, key: mapKey };
    const hash = new URLSearchParams(Object.entries(values).map(([name, value]) => [name, String(value)]));
    return `${mapKey ? glFrame : leafletFrame}#${hash}`;
  });

  const onReady = useEffectEvent(() => {
    setState('ready');
    props.onReady();
  });
  const onCenterChanged = useEffectEvent((lat: number, lng: number) => props.onCenterChanged?.(lat, lng));
  const onMovingChanged = useEffectEvent((isMoving: boolean) => props.onMovingChanged?.(isMoving));

  useEffect(() => {
    const page = iframe.current!.contentWindow!;
    const frame = new MapFrame(
      (command) => page.postMessage(command, '*'),
      {
        onReady: () => onReady(),
        onCenterChanged: (lat, lng) => onCenterChanged(lat, lng),
        onMovingChanged: (isMoving) => onMovingChanged(isMoving),
      },
      zoom,
    );
    const onMessage = ({ source, data }: MessageEvent) => {
      if (source !== page) return;
      hasSpoken.current = true;
      frame.onMessage(data);
    };
    window.addEventListener('message', onMessage);
    const detach = controller.attach(frame);
    return () => {
      detach();
      window.removeEventListener('message', onMessage);
    };
  }, [controller, zoom]);

  /** A browser doesn't tell whether the page of a frame has come. */
  const onLoad = () => setTimeout(() => !hasSpoken.current && setState('failed'), patienceMs);

  if (state === 'failed') return <div className={css.failed}>地图加载失败</div>;
  return (
    <div className={css.box}>
      <iframe
        ref={iframe}
        title="地图"
        className={css.frame}
        // Without "allow-same-origin": what runs there must not reach the session.
        sandbox="allow-scripts"
        src={address}
        onLoad={onLoad}
      />
      {state === 'loading' && <MapWaiting />}
    </div>
  );
}

export function MapWaiting() {
  return (
    <div className={css.waiting}>
      <Spinner />
    </div>
  );
}
