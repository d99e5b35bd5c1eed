/*
 * Draws one favourite as a card that is a single button with two modes, taken from the shared
 * favourites store. Normally a tap opens the item and a long press opens its menu; during a
 * selection a tap ticks or unticks it. The body depends on the kind of item, while tags, footer
 * and star are added here.
 */
import { useStore } from '@/base';
import { StarIcon, Tick, useLongPress } from '@/ui';
import { CardBody, Footer } from './cardBodies';
import css from './cards.module.css';
import { isLinkCard } from './FavoritePick';
import type { FavoritesStore } from './FavoritesStore';
import { FileTypeBadge } from './FileTypeBadge';
import { type Favorite, idOf, inCard, tagsOf, textOfFavorite } from './favorite';
import { openFavorite, openFavoriteMenu } from './favoriteActions';
import { fileOf } from './favoriteFile';

export function FavoriteCard({ item, favorites }: { item: Favorite; favorites: FavoritesStore }) {
  // Null means that no selection is going on. An empty list is a selection with nothing ticked
  // yet.
  const isSelecting = useStore(favorites, ({ selected }) => selected !== null);
  const isSelected = useStore(favorites, ({ selected }) => !!selected?.includes(idOf(item)));
  // During a selection there is no handler for the long press, so the menu can't open over the
  // ticks.
  const press = useLongPress(
    isSelecting ? undefined : (point) => void openFavoriteMenu(item, point, favorites),
  );
  // Four tags at most. They are keyed by position, which stays unique even if a tag occurs twice.
  const tags = tagsOf(item).slice(0, 4);
  return (
    <button
      type="button"
      className={`${css.card} ${isSelected ? css.selected : ''}`}
      aria-pressed={isSelecting ? isSelected : undefined}
      onClick={() => (isSelecting ? favorites.toggle(item) : void openFavorite(item))}
      {...press}
    >
      {isSelecting && <Tick isOn={isSelected} />}
      <span className={css.inside}>
        <Body item={item} />
        {tags.length > 0 && (
          <span className={css.tags}>
            {tags.map((tag, index) => (
              <span key={index}>{tag}</span>
            ))}
          </span>
        )}
        <Footer item={item} />
      </span>
      {!isSelecting && item.starred === true && (
        <span className={css.star} role="img" aria-label="已加星标">
          <StarIcon size={16} />
        </span>
      )}
    </button>
  );
}

function Body({ item }: { item: Favorite }) {
  // Link cards are settled before CardBody gets to choose, and show their words alone.
  if (isLinkCard(item))
    return <span className={`${css.text} ${css.five}`}>{inCard(textOfFavorite(item))}</span>;
  return <CardBody item={item} FileBody={FileBody} />;
}

/**
 * Handed to CardBody as a component, so the look of a file is decided here.
 */
function FileBody({ item }: { item: Favorite }) {
  const { title, ext, meta } = fileOf(item);
  return (
    <span className={css.file}>
      <span className={css.fileWords}>
        <span className={css.fileTitle}>{title}</span>
        {meta && <small>{meta}</small>}
      </span>
      <FileTypeBadge ext={ext} />
    </span>
  );
}
