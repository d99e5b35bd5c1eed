export * from './LetteredList';
export * from './LetterIndex';
export * from './LongList';
export * from './letterOf';
export * from './PersonRow';
export * from './SectionLabel';
