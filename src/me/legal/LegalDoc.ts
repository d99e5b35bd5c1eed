import { operator } from '../operator';

interface LegalSection {
  title: string;
  paragraphs: string[];
}

/** A document that the app itself carries, so that it can be read without the service. */
export interface LegalDoc {
  pageTitle: string;
  heading: string;
  updatedAt: string;
  operator: string;
  sections: LegalSection[];
}

export function legalDoc(
  pageTitle: string,
  heading: string,
  sections: readonly (readonly [title: string, ...paragraphs: string[]])[],
): LegalDoc {
  return {
    pageTitle,
    heading,
    updatedAt: '2026年10月21日',
    operator: operator.name,
    sections: sections.map(([title, ...paragraphs]) => ({ title, paragraphs })),
  };
}

/** The lines that end the two long documents. */
export const contactLines = () => [
  `运营主体：${operator.name}`,
  `注册地址：${operator.address}`,
  `联系邮箱：${operator.mail}`,
  `服务域名：${operator.domain}`,
];
