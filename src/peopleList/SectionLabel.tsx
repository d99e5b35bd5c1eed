import css from './SectionLabel.module.css';

export const sectionLabelHeight = 28;

/** The strip above the people of one letter. */
export function SectionLabel({ text }: { text: string }) {
  return <h2 className={css.label}>{text}</h2>;
}
