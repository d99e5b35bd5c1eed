/*
 * Draws one favourite in the picker as a single button, so a tap anywhere on it picks the
 * favourite. `Body` handles contact cards, links and locations itself and leaves the other kinds
 * to the shared `CardBody`, giving it the picker's own `FileBody`. The parts are spans because a
 * button may not contain blocks such as a div.
 */
import { firstOf, intOf, lineOf, textOf } from '@/base';
import { formatFileSize } from '@/bubbles';
import { LinkIcon, LocationIcon, VemoAvatar } from '@/ui';
import { CardBody, Footer } from './cardBodies';
import css from './cards.module.css';
import { isLinkCard } from './FavoritePick';
import pickCss from './FavoritePickPage.module.css';
import {
  contentOf,
  extensionIn,
  type Favorite,
  fileNameOf,
  inCard,
  kindOf,
  textOfFavorite,
} from './favorite';

export function PickCard({ item, onPick }: { item: Favorite; onPick: () => void }) {
  return (
    <button type="button" className={css.card} onClick={onPick}>
      <span className={css.inside}>
        <Body item={item} />
        <Footer item={item} />
      </span>
    </button>
  );
}

/**
 * The order decides. A `user_card` comes before the test for links, as an address in its text
 * would otherwise turn it into a link card. A location with an address in its text does become
 * one. The test is the one behind the 链接 tab, so card and tab agree.
 */
function Body({ item }: { item: Favorite }) {
  const content = contentOf(item);
  const kind = kindOf(item);
  if (kind === 'user_card') {
    const name = lineOf(firstOf(content, 'nickname', 'username')).trim() || '个人名片';
    return (
      <span className={css.line}>
        <VemoAvatar name={name} avatar={textOf(content.avatar)} size={48} />
        <span className={css.fileWords}>
          <span className={css.fileTitle}>{name}</span>
          <small>个人名片</small>
        </span>
      </span>
    );
  }
  if (isLinkCard(item))
    return (
      <span className={css.line}>
        <span className={css.tile}>
          <LinkIcon size={26} color="var(--vemo-link-color)" />
        </span>
        <span className={`${css.text} ${css.four}`}>{inCard(textOfFavorite(item)) || '[链接]'}</span>
      </span>
    );
  if (kind === 'location')
    return (
      <span className={css.line}>
        <LocationIcon size={28} color="#e64340" />
        <span className={`${css.text} ${css.two}`}>
          {lineOf(firstOf(content, 'name', 'address')) || '位置'}
        </span>
      </span>
    );
  return <CardBody item={item} FileBody={FileBody} />;
}

/**
 * Archives have a colour here, since this badge is a plain label for them too.
 */
const colors = new Map([
  ['pdf', '#e74c3c'],
  ['zip', '#f39c12'],
  ['rar', '#f39c12'],
  ['7z', '#f39c12'],
  ['doc', '#2b579a'],
  ['docx', '#2b579a'],
  ['xls', '#217346'],
  ['xlsx', '#217346'],
  ['ppt', '#d24726'],
  ['pptx', '#d24726'],
]);

/**
 * The extension is what follows the last dot: `a.tar.gz` gives GZ in grey. Longer ones are cut to
 * four letters, and a name without any shows FILE.
 */
function FileBody({ item }: { item: Favorite }) {
  const name = fileNameOf(item);
  const ext = extensionIn(name);
  const size = formatFileSize(intOf(contentOf(item).size));
  return (
    <span className={css.file}>
      <span className={css.fileWords}>
        <span className={css.fileTitle}>{name}</span>
        {size && <small>{size}</small>}
      </span>
      <span className={pickCss.badge} style={{ background: colors.get(ext) ?? '#8e8e93' }}>
        {(ext || 'file').slice(0, 4).toUpperCase()}
      </span>
    </span>
  );
}
