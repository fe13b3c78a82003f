import script from "vek.util.script";
import type { Value } from "../../../types";
import ODataUtils from "../../ODataUtils";
import UpdateMethod from "../../UpdateMethod";
import type ODataModel from "../ODataModel";
import type { Creation, Entity, Request } from "./records";

const SENT_METADATA = ["type", "uri", "etag", "content_type", "media_src"];

/** The request that carries an edit, a new entity or a function call with edited parameters. */
export default function createChangeRequest(
  this: ODataModel,
  key: string,
  change: Entity,
  updateMethod: string = UpdateMethod.Merge,
): Request {
  const stored: Entity | undefined = this.oData[key];
  const created: Creation | undefined = change.__metadata?.created;
  const type = this.oMetadata._getEntityTypeByPath(key);

  const whole: Entity = this._removeReferences(script.deepExtend({}, stored, change));
  // With PUT the service would clear the properties that were never read.
  const isPartial = type?.property?.some(({ name }) => whole[name] === undefined);
  const isMerge = !created && (isPartial || updateMethod === UpdateMethod.Merge);
  const method = created ? (created.method ?? "POST") : isMerge ? UpdateMethod.Merge : UpdateMethod.Put;
  // An amount travels with its unit.
  const withUnit = (name: string) => [name, this.getProperty(`/${key}/${name}/#@vek:unit`)];
  const meant = isMerge && stored ? Object.keys(change).flatMap(withUnit) : Object.keys(whole);
  const links = this.oMetadata._getNavigationPropertyNames(type);
  // A new entity brings along what the application has given it, such as an order's items.
  const isSent = ([name, value]: [string, Value]) =>
    meant.includes(name) && (!links.includes(name) || (created && !value?.__deferred));
  const payload: Entity = Object.fromEntries(Object.entries(whole).filter(isSent));
  const facts = Object.entries({ ...change.__metadata, ...stored?.__metadata }).filter(([, fact]) => fact);
  payload.__metadata = Object.fromEntries(facts.filter(([name]) => SENT_METADATA.includes(name)));

  const isCall = created?.functionImport;
  const declared = isCall ? this._createFunctionImportParameters(created.key, method, payload) : undefined;
  const query = [created?.urlParameters, declared].flatMap((each) => ODataUtils._createUrlParamsArray(each));
  const path = `/${created?.key ?? key}`;
  const url = this._createRequestUrl(path, undefined, query, this.bUseBatch);
  const headers = this._getHeaders(created?.headers);
  const eTag = created?.eTag ?? this.getETag(payload);
  const request = this._createRequest(url, method, headers, isCall ? undefined : payload, eTag);
  if (created && !isCall && type) request.entityTypes = { [type.entityType]: true };
  return request;
}
