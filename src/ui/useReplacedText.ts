import { type SyntheticEvent, useRef } from 'react';

type FieldEvent = SyntheticEvent<HTMLInputElement | HTMLTextAreaElement>;

/**
 * Selects what stands in a field when somebody comes to it, by these properties for it, so that what they type takes
 * its place. The next tap places the cursor.
 */
export function useReplacedText(isWanted = true) {
  /** Nobody has tapped or typed there since they came, or since the field got the focus by itself. */
  const isNew = useRef(true);
  /** The window lost the focus, not the field in it. */
  const isAway = useRef(false);
  const stay = () => {
    isNew.current = false;
  };
  return {
    onFocus: ({ currentTarget }: FieldEvent) => {
      if (isWanted && !isAway.current) currentTarget.select();
      isAway.current = false;
    },
    onBlur: ({ currentTarget }: FieldEvent) => {
      isAway.current = document.activeElement === currentTarget;
    },
    onPointerDown: ({ currentTarget }: FieldEvent) => {
      if (document.activeElement !== currentTarget) isNew.current = true;
    },
    onKeyUp: stay,
    onInput: stay,
    onClick: ({ currentTarget: field }: FieldEvent) => {
      if (!isNew.current) return;
      stay();
      const { value } = field;
      // The tap that leads to the field places the cursor, too: in some browsers only after its click.
      setTimeout(() => {
        const isUntouched = field.value === value && field.selectionStart === field.selectionEnd;
        if (isWanted && isUntouched && document.activeElement === field) field.select();
      });
    },
  };
}
