import type { OtherApps } from '@/platform';
import { decimalText } from './ChinaCoord';
import { mapServices } from './mapServices';

/** Hands a place to a maps app or, where there is none, to a web page. False when nothing opened. */
export async function openInMaps(
  apps: Pick<OtherApps, 'openMaps' | 'open'>,
  lat: number,
  lng: number,
  title: string,
): Promise<boolean> {
  const { inApps, onWeb } = linksTo(decimalText(lat), decimalText(lng), encodeURIComponent(title));
  for (const url of inApps) if (await apps.openMaps(url).catch(() => false)) return true;
  for (const url of onWeb) {
    const isOpen = await apps.open(new URL(url, location.href).href).then(
      () => true,
      () => false,
    );
    if (isOpen) return true;
  }
  return false;
}

/** Maps apps take WGS-84 when "dev" says so, and web pages move the point themselves. */
function linksTo(lat: string, lng: string, title: string) {
  const { amapPage, appleMapsPage, googleMapsPage } = mapServices;
  const amap = `viewMap?sourceApplication=tamsa&poiname=${title}&lat=${lat}&lon=${lng}&dev=1`;
  return {
    inApps: [`androidamap://${amap}`, `iosamap://${amap}`, `geo:${lat},${lng}?q=${lat},${lng}(${title})`],
    onWeb: [
      `${amapPage}/marker?position=${lng},${lat}&name=${title}`,
      `${appleMapsPage}/?ll=${lat},${lng}&q=${title}`,
      `${googleMapsPage}/maps/search/?api=1&query=${lat},${lng}`,
    ],
  };
}
