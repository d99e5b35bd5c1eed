import { strToU8, Zip, ZipDeflate, ZipPassThrough } from 'fflate';
import { sheetHeight, sheetWidth } from './sheetSize';

const schemas = 'http://schemas.openxmlformats.org';
const relationships = `${schemas}/officeDocument/2006/relationships`;
const packageRelationships = `${schemas}/package/2006/relationships`;
const contentTypes = 'application/vnd.openxmlformats';
const wordTypes = `${contentTypes}-officedocument.wordprocessingml`;
const drawingNamespace = `${schemas}/drawingml/2006`;
const microsoftNamespace = 'http://schemas.microsoft.com/office/word';

const documentNamespaces = {
  wpc: `${microsoftNamespace}/2010/wordprocessingCanvas`,
  mc: `${schemas}/markup-compatibility/2006`,
  o: 'urn:schemas-microsoft-com:office:office',
  r: relationships,
  m: `${schemas}/officeDocument/2006/math`,
  v: 'urn:schemas-microsoft-com:vml',
  wp14: `${microsoftNamespace}/2010/wordprocessingDrawing`,
  wp: `${drawingNamespace}/wordprocessingDrawing`,
  w10: 'urn:schemas-microsoft-com:office:word',
  w: `${schemas}/wordprocessingml/2006/main`,
  w14: `${microsoftNamespace}/2010/wordml`,
  wpg: `${microsoftNamespace}/2010/wordprocessingGroup`,
  wpi: `${microsoftNamespace}/2010/wordprocessingInk`,
  wne: `${microsoftNamespace}/2006/wordml`,
  wps: `${microsoftNamespace}/2010/wordprocessingShape`,
  a: `${drawingNamespace}/main`,
  pic: `${drawingNamespace}/picture`,
};

const fonts = '<w:rFonts w:ascii="Microsoft YaHei" w:hAnsi="Microsoft YaHei" w:eastAsia="Microsoft YaHei"/>';

/** A Word document: the title, and then each PNG on an A4 page of its own. */
export async function writeDocx(pngs: readonly Blob[], title: string): Promise<Blob> {
  const chunks: Blob[] = [];
  const zip = new Zip((error, chunk) => {
    if (error) throw error;
    // As blobs the pictures needn't all stay in memory.
    chunks.push(new Blob([chunk as Uint8Array<ArrayBuffer>]));
  });
  for (const [name, content] of Object.entries(xmlParts(pngs.length, title))) {
    const file = new ZipDeflate(name);
    zip.add(file);
    file.push(strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${content}`), true);
  }
  for (const [index, png] of pngs.entries()) {
    const file = new ZipPassThrough(`word/media/image${index + 1}.png`);
    zip.add(file);
    file.push(new Uint8Array(await png.arrayBuffer()), true);
  }
  zip.end();
  return new Blob(chunks, { type: `${wordTypes}.document` });
}

function xmlParts(pageCount: number, title: string): Record<string, string> {
  const pages = Array.from({ length: pageCount }, (_, index) => index + 1);
  const now = new Date().toISOString();
  return {
    '[Content_Types].xml': [
      `<Types xmlns="${schemas}/package/2006/content-types">`,
      `<Default Extension="rels" ContentType="${contentTypes}-package.relationships+xml"/>`,
      '<Default Extension="xml" ContentType="application/xml"/>',
      '<Default Extension="png" ContentType="image/png"/>',
      `<Override PartName="/word/document.xml" ContentType="${wordTypes}.document.main+xml"/>`,
      `<Override PartName="/word/styles.xml" ContentType="${wordTypes}.styles+xml"/>`,
      `<Override PartName="/docProps/core.xml" ContentType="${contentTypes}-package.core-properties+xml"/>`,
      `<Override PartName="/docProps/app.xml" ContentType="${contentTypes}-officedocument.extended-properties+xml"/>`,
      '</Types>',
    ].join(''),
    '_rels/.rels': relationshipList([
      [`${relationships}/officeDocument`, 'word/document.xml'],
      [`${packageRelationships}/metadata/core-properties`, 'docProps/core.xml'],
      [`${relationships}/extended-properties`, 'docProps/app.xml'],
    ]),
    'word/document.xml': [
      `<w:document ${declarations(documentNamespaces)} mc:Ignorable="w14 wp14"><w:body>`,
      '<w:p><w:pPr><w:spacing w:after="200"/><w:jc w:val="center"/></w:pPr><w:r>',
      `<w:rPr>${fonts}<w:b/><w:color w:val="191919"/><w:sz w:val="28"/><w:szCs w:val="28"/></w:rPr>`,
      `<w:t>${escapeXml(title)}</w:t></w:r></w:p>`,
      pages.map(pictureParagraph).join('<w:p><w:r><w:br w:type="page"/></w:r></w:p>'),
      '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>',
      '<w:pgMar w:top="720" w:right="720" w:bottom="720" w:left="720" w:header="0" w:footer="0" w:gutter="0"/>',
      '</w:sectPr></w:body></w:document>',
    ].join(''),
    'word/styles.xml': [
      `<w:styles xmlns:w="${documentNamespaces.w}"><w:docDefaults><w:rPrDefault><w:rPr>`,
      `${fonts}<w:sz w:val="21"/><w:szCs w:val="21"/></w:rPr></w:rPrDefault></w:docDefaults>`,
      '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/></w:style>',
      '</w:styles>',
    ].join(''),
    'word/_rels/document.xml.rels': relationshipList([
      [`${relationships}/styles`, 'styles.xml'],
      ...pages.map((page) => [`${relationships}/image`, `media/image${page}.png`] as const),
    ]),
    'docProps/core.xml': [
      `<cp:coreProperties ${declarations({
        cp: `${schemas}/package/2006/metadata/core-properties`,
        dc: 'http://purl.org/dc/elements/1.1/',
        dcterms: 'http://purl.org/dc/terms/',
        dcmitype: 'http://purl.org/dc/dcmitype/',
        xsi: 'http://www.w3.org/2001/XMLSchema-instance',
      })}>`,
      `<dc:title>${escapeXml(title)}</dc:title><dc:creator>Tamsa</dc:creator>`,
      '<cp:lastModifiedBy>Tamsa</cp:lastModifiedBy>',
      `<dcterms:created xsi:type="dcterms:W3CDTF">${now}</dcterms:created>`,
      `<dcterms:modified xsi:type="dcterms:W3CDTF">${now}</dcterms:modified></cp:coreProperties>`,
    ].join(''),
    'docProps/app.xml': [
      `<Properties xmlns="${schemas}/officeDocument/2006/extended-properties" `,
      `xmlns:vt="${schemas}/officeDocument/2006/docPropsVTypes">`,
      `<Application>Tamsa</Application><Pages>${pageCount}</Pages></Properties>`,
    ].join(''),
  };
}

function declarations(namespaces: Record<string, string>): string {
  return Object.entries(namespaces)
    .map(([prefix, name]) => `xmlns:${prefix}="${name}"`)
    .join(' ');
}

/** They are numbered from "rId1" on. */
function relationshipList(targets: readonly (readonly [type: string, target: string])[]): string {
  const list = targets.map(
    ([type, target], index) => `<Relationship Id="rId${index + 1}" Type="${type}" Target="${target}"/>`,
  );
  return `<Relationships xmlns="${packageRelationships}">${list.join('')}</Relationships>`;
}

/** As high as fits on a page under the title; lengths are in 914,400ths of an inch. */
const pictureHeight = 8_229_600;
const pictureWidth = Math.round((sheetWidth * pictureHeight) / sheetHeight);

function pictureParagraph(page: number): string {
  const size = `cx="${pictureWidth}" cy="${pictureHeight}"`;
  return [
    '<w:p><w:pPr><w:spacing w:before="80" w:after="80"/><w:jc w:val="center"/></w:pPr><w:r><w:drawing>',
    `<wp:inline distT="0" distB="0" distL="0" distR="0"><wp:extent ${size}/>`,
    `<wp:effectExtent l="0" t="0" r="0" b="0"/><wp:docPr id="${page}" name="Picture ${page}"/>`,
    '<wp:cNvGraphicFramePr><a:graphicFrameLocks noChangeAspect="1"/></wp:cNvGraphicFramePr>',
    `<a:graphic><a:graphicData uri="${documentNamespaces.pic}"><pic:pic>`,
    `<pic:nvPicPr><pic:cNvPr id="${page}" name="image${page}.png"/>`,
    '<pic:cNvPicPr><a:picLocks noChangeAspect="1" noChangeArrowheads="1"/></pic:cNvPicPr></pic:nvPicPr>',
    `<pic:blipFill><a:blip r:embed="rId${page + 1}"/><a:srcRect/><a:stretch><a:fillRect/></a:stretch></pic:blipFill>`,
    `<pic:spPr bwMode="auto"><a:xfrm><a:off x="0" y="0"/><a:ext ${size}/></a:xfrm>`,
    '<a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:noFill/><a:ln><a:noFill/></a:ln></pic:spPr>',
    '</pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p>',
  ].join('');
}

const escapes: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

/** Characters that XML doesn't know would make the whole document unreadable, and are left out. */
function escapeXml(text: string): string {
  return text
    .replace(/[^\t\n\r\u{20}-\u{d7ff}\u{e000}-\u{fffd}\u{10000}-\u{10ffff}]/gu, '')
    .replace(/[&<>"']/g, (character) => escapes[character]!);
}
