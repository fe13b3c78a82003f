import parseAnswer from "../../../parseAnswer";
import type { Values } from "../../../types";
import Helper from "./_Helper";
import MetadataConverter from "./_MetadataConverter";
import send, { type HeaderMap } from "./_send";

/** Loads `$metadata` and annotation documents and converts them. */
export default class MetadataRequestor {
  private constructor(
    private readonly headers: HeaderMap,
    private readonly query: string,
  ) {}

  static create(headers: HeaderMap = {}, queryOptions?: Values): MetadataRequestor {
    return new MetadataRequestor(headers, Helper.buildQuery(queryOptions));
  }

  /** Annotation documents are not the service's, so they do not get its query options. */
  async read(url: string, isAnnotation?: boolean): Promise<Values> {
    const answer = await send("GET", isAnnotation ? url : url + this.query, this.headers);
    if (answer.status < 200 || answer.status >= 300) throw Helper.createError(answer);
    const xml = parseAnswer(answer.responseText);
    if (xml.parseError.errorCode || xml.documentElement.localName !== "Edmx") {
      Helper.refuseWebPage(answer, url);
      throw new Error(`${url} is not a valid OData V4 metadata document`);
    }
    return MetadataConverter.convertXMLMetadata(xml);
  }
}
