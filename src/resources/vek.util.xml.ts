/**
 * Parses, serializes and compares XML with the browser's own objects, and brings differing reports
 * of parse errors into one record. parseXML attaches that record to the document it returns:
 * getParseError looks for the report, and readReport picks out its fields by two patterns. The
 * methods are also added to `vek.util`.
 */
export interface ParseError {
  /** 0 for none; then the other fields are absent. */
  errorCode: number;
  url?: string;
  reason?: string;
  srcText?: string;
  line?: number;
  linepos?: number;
  filepos?: number;
  type?: string;
}

export type ParsedDocument = Document & { parseError: ParseError };

const UNKNOWN = { errorCode: -1, url: "", reason: "unknown error", srcText: "", line: -1, linepos: -1, filepos: -1 };
/** Some browsers answer with a document that is nothing but the error, others put it into what they could read. */
const ERROR_DOCUMENT = /XML Parsing Error: (.*)[\r\n]+Location: (.*)[\r\n]+Line Number (\d+), Column (\d+):[\r\n]*(.*)/;
const ERROR_ELEMENT = /(error|warning) on line (\d+) at column (\d+): (.*?)(?:[\r\n]|Below is a rendering|$)/;

const xml = {
  /** Never throws: see the result's `parseError`. */
  parseXML(text: string, _contentType?: string): ParsedDocument {
    try {
      const parsed = new DOMParser().parseFromString(text, "text/xml");
      return Object.assign(parsed, { parseError: xml.getParseError(parsed) });
    } catch (error) {
      // Despite the cast, `parseError` is all there is here: check its errorCode before using any
      // member of Document.
      return { parseError: { ...UNKNOWN, reason: (error as Error).message } } as ParsedDocument;
    }
  },

  serializeXML: (node: Node): string => new XMLSerializer().serializeToString(node),

  isEqualNode: (a?: Node | null, b?: Node | null): boolean => a === b || Boolean(a && b && a.isEqualNode(b)),

  getParseError(parsed?: Document | null): ParseError {
    if (!parsed?.documentElement) return { ...UNKNOWN };
    const report = parsed.querySelector("parsererror")?.textContent;
    // Undefined means no parsererror element. A report that neither pattern can read still gives
    // errorCode -1, with the other defaults of UNKNOWN.
    return report === undefined ? { errorCode: 0 } : { ...UNKNOWN, ...readReport(report ?? "") };
  },
};

function readReport(report: string): Partial<ParseError> {
  const whole = ERROR_DOCUMENT.exec(report);
  if (whole) return { reason: whole[1], url: whole[2], line: +whole[3], linepos: +whole[4], srcText: whole[5] };
  const inner = ERROR_ELEMENT.exec(report);
  return inner ? { type: inner[1], line: +inner[2], linepos: +inner[3], reason: inner[4] } : {};
}

type Xml = typeof xml;

declare global {
  interface VekUtil extends Xml {}
}

Object.assign(vek.util, xml);

export default xml;
