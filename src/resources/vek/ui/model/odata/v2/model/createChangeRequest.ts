import script from "vek.util.script";
import type { Values } from "../../../types";
import ODataUtils from "../../ODataUtils";
import UpdateMethod from "../../UpdateMethod";
import type ODataModel from "../ODataModel";
import type { Creation, Entity, Request } from "./records";

const SENT_METADATA = ["type", "uri", "etag", "content_type", "media_src"];

/** The request that carries an edit, a new entity or a function call with edited parameters. */
export default function createChangeRequest(
  model: ODataModel,
  key: string,
  change: Entity,
  updateMethod: string = UpdateMethod.Merge,
): Request {
  const stored: Entity | undefined = model.oData[key];
  const created: Creation | undefined = change.__metadata?.created;
  const type = model.oMetadata._getEntityTypeByPath(key);

  const payload: Entity = model._removeReferences(script.deepExtend({}, stored, change));
  // With PUT the service would clear the properties that were never read.
  const isPartial = type?.property?.some(({ name }) => payload[name] === undefined);
  const isMerge = !created && (isPartial || updateMethod === UpdateMethod.Merge);
  const method = created ? (created.method ?? "POST") : isMerge ? UpdateMethod.Merge : UpdateMethod.Put;
  const facts = Object.entries({ ...change.__metadata, ...stored?.__metadata }).filter(([, fact]) => fact);
  payload.__metadata = Object.fromEntries(facts.filter(([name]) => SENT_METADATA.includes(name)));
  for (const name of model.oMetadata._getNavigationPropertyNames(type)) {
    // A new entity brings along what the application has given it, such as an order's items.
    if (!created || payload[name]?.__deferred) delete payload[name];
  }
  if (isMerge && stored) keepChanged(model, key, payload, stored, change);

  const isCall = created?.functionImport;
  const query = isCall ? model._createFunctionImportParameters(created.key, method, payload) : created?.urlParameters;
  const options = ODataUtils._createUrlParamsArray(query);
  const url = model._createRequestUrl(
    `/${model._oHelpers.store.respell(created?.key ?? key)}`,
    undefined,
    options,
    model.bUseBatch,
  );
  const eTag = created?.eTag ?? model.getETag(payload);
  const request = model._createRequest(
    url,
    method,
    model._getHeaders(created?.headers),
    isCall ? undefined : payload,
    eTag,
  );
  if (created && !isCall && type) request.entityTypes = { [type.entityType]: true };
  return request;
}

/** An amount travels with its unit. */
function keepChanged(model: ODataModel, key: string, payload: Entity, stored: Entity, change: Entity): void {
  for (const name of membersOf(payload)) if (!(name in change)) delete payload[name];
  for (const name of membersOf(payload)) {
    const unit: string | undefined = model.getProperty(`/${key}/${name}/#@vek:unit`);
    if (unit && payload[unit] === undefined) payload[unit] = stored[unit];
  }
}

const membersOf = (record: Values) => Object.keys(record).filter((name) => name !== "__metadata");
