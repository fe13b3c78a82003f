import script from "vek.util.script";
import type { MaybeContext, Value, Values } from "../../../types";
import ODataUtils from "../../ODataUtils";
import UpdateMethod from "../../UpdateMethod";
import type ODataModel from "../ODataModel";
import type { ChangeGroup, Creation, Entity, Grouping, Request } from "./records";

const SENT_METADATA = ["type", "uri", "etag", "content_type", "media_src"];

/** How a pending change travels: in which group, with which payload, and which paths count as being sent meanwhile. */
const changeRequests = {
  /** The groups whose requests wait for `submitChanges`. */
  setDeferredGroups(this: ODataModel, groupIds: string[]): void {
    this.mDeferredGroups = Object.fromEntries(groupIds.map((id) => [id, id]));
  },

  /** The group and change set for the changes of each entity type, by its name, and under "*" for all others. */
  setChangeGroups(this: ODataModel, groups: Record<string, ChangeGroup>): void {
    this.mChangeGroups = groups;
  },

  getChangeGroups(this: ODataModel): Record<string, ChangeGroup> {
    return this.mChangeGroups;
  },

  /** An older name of `setDeferredGroups`. */
  setDeferredBatchGroups(this: ODataModel, groupIds: string[]): void {
    this.setDeferredGroups(groupIds);
  },

  /** An older name of `setChangeGroups`. */
  setChangeBatchGroups(this: ODataModel, groups: Record<string, ChangeGroup>): void {
    const named = Object.entries(groups).map(([type, group]) => [type, { groupId: group.batchGroupId, ...group }]);
    this.setChangeGroups(Object.fromEntries(named));
  },

  _resolveGroup(this: ODataModel, key: string): Grouping {
    const created: Creation | undefined = this.oData[key]?.__metadata?.created;
    if (created) return { groupId: created.groupId, changeSetId: created.changeSetId };
    const typeName = this.oMetadata._getEntityTypeByPath(key)?.name ?? "*";
    const { groupId, batchGroupId, changeSetId, single } =
      this.mChangeGroups[typeName] ?? this.mChangeGroups["*"] ?? {};
    return { groupId: groupId ?? batchGroupId, changeSetId: single ? script.uid() : changeSetId };
  },

  _processChange(this: ODataModel, key: string, change: Entity, updateMethod: string = UpdateMethod.Merge): Request {
    const stored: Entity | undefined = this.oData[key];
    const created: Creation | undefined = change.__metadata?.created;
    const isMerge = !created && updateMethod === UpdateMethod.Merge;
    const method = created ? (created.method ?? "POST") : isMerge ? UpdateMethod.Merge : UpdateMethod.Put;
    const type = this.oMetadata._getEntityTypeByPath(key);

    const payload: Entity = this._removeReferences(script.deepExtend({}, stored, change));
    // The stored ETag is the latest: the change's own dates from its first edit.
    const facts = Object.entries({ ...change.__metadata, ...stored?.__metadata });
    payload.__metadata = Object.fromEntries(facts.filter(([name]) => SENT_METADATA.includes(name)));
    for (const name of this.oMetadata._getNavigationPropertyNames(type)) delete payload[name];
    if (isMerge && stored) keepChanged(this, key, payload, stored);

    const isCall = created?.functionImport;
    const query = isCall ? this._createFunctionImportParameters(created.key, method, payload) : created?.urlParameters;
    const options = ODataUtils._createUrlParamsArray(query);
    const url = this._createRequestUrl(`/${created?.key ?? key}`, undefined, options, this.bUseBatch);
    const eTag = created?.eTag ?? this.getETag(payload);
    const request = this._createRequest(
      url,
      method,
      this._getHeaders(created?.headers),
      isCall ? undefined : payload,
      eTag,
    );
    if (created && !isCall && type) request.entityTypes = { [type.entityType]: true };
    return request;
  },

  /** Whether a change of the path is on its way to the service. */
  isLaundering(this: ODataModel, path: string, context?: MaybeContext): boolean {
    return this.mLaunderingState[this.resolve(path, context, true) ?? ""] > 0;
  },

  increaseLaundering(this: ODataModel, path: string, data?: Entity): void {
    for (const touched of pathsIn(path, data))
      this.mLaunderingState[touched] = (this.mLaunderingState[touched] ?? 0) + 1;
  },

  decreaseLaundering(this: ODataModel, path: string, data?: Entity): void {
    for (const touched of pathsIn(path, data)) {
      if (this.mLaunderingState[touched] > 1) this.mLaunderingState[touched]--;
      else delete this.mLaunderingState[touched];
    }
  },

  _startLaundering(this: ODataModel, request: Request): void {
    const key = this.getKey(request.data);
    if (!key) return;
    request._sLaunderedPath = `/${key}`;
    this.increaseLaundering(request._sLaunderedPath, request.data);
  },

  /** Takes back just what was counted for the request, however it ends. */
  _endLaundering(this: ODataModel, request: Request): void {
    if (request._sLaunderedPath) this.decreaseLaundering(request._sLaunderedPath, request.data);
    request._sLaunderedPath = undefined;
  },

  checkDataState(this: ODataModel): void {
    for (const binding of this.aBindings) binding.checkDataState();
  },
};

/** A value that is being sent may be about to change, so it counts as changed. An amount travels with its unit. */
function keepChanged(model: ODataModel, key: string, payload: Entity, stored: Entity): void {
  for (const name of membersOf(payload)) {
    if (script.equal(payload[name], stored[name]) && !model.isLaundering(`/${key}/${name}`)) delete payload[name];
  }
  for (const name of membersOf(payload)) {
    const unit: string | undefined = model.getProperty(`/${key}/${name}/#@vek:unit`);
    if (unit && payload[unit] === undefined) payload[unit] = stored[unit];
  }
}

const membersOf = (record: Values) => Object.keys(record).filter((name) => name !== "__metadata");

function pathsIn(path: string, data?: Values): string[] {
  if (!data) return [];
  const below = (name: string, value: Value) =>
    script.isPlainObject(value) ? pathsIn(`${path}/${name}`, value) : `${path}/${name}`;
  return [...membersOf(data).flatMap((name) => below(name, data[name])), path];
}

export default changeRequests;
