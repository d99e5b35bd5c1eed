import type { ComponentProps } from 'react';
import { AppBarButton } from './AppBar';
import { CloseIcon } from './icons';

/** Stands in place of the back button where a page is left rather than gone back from. */
export function CloseButton({ size, ...rest }: ComponentProps<'button'> & { size?: number }) {
  return (
    <AppBarButton aria-label="关闭" {...rest}>
      <CloseIcon size={size} />
    </AppBarButton>
  );
}
