import xml, { type ParsedDocument } from "vek.util.xml";

/** Of a page that answers in the place of a service, such as a logon page. */
const OF_PAGE = /<!DOCTYPE\s+html(\s+PUBLIC\s+"[^"]*"\s+"[^"]*")?\s*>/iy;

/**
 * Reads a service's XML; never throws: see the result's `parseError`. A document type is refused before it is read: no
 * service needs one, and its entities can grow until the page stands still.
 */
export default function parseAnswer(text: string): ParsedDocument {
  const start = findDocumentType(text);
  OF_PAGE.lastIndex = start;
  if (start < 0 || OF_PAGE.test(text)) return xml.parseXML(text);
  return { parseError: { ...xml.getParseError(), reason: "it has a document type" } } as ParsedDocument;
}

/** It can stand behind blanks, comments and instructions only. */
function findDocumentType(text: string): number {
  let position = 0;
  for (;;) {
    while (/[\s\ufeff]/.test(text.charAt(position))) position++;
    const end = text.startsWith("<?", position) ? "?>" : text.startsWith("<!--", position) ? "-->" : "";
    const next = end ? text.indexOf(end, position + 2) : -1;
    if (next < 0) return text.startsWith("<!DOCTYPE", position) ? position : -1;
    position = next + end.length;
  }
}
