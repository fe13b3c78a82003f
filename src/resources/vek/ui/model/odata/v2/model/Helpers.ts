import type { Values } from "../../../types";
import UnansweredReads from "../../UnansweredReads";
import type ODataModel from "../ODataModel";
import AssembledEntities from "./AssembledEntities";
import CallETags from "./CallETags";
import Chronicle from "./Chronicle";
import Conflicts from "./Conflicts";
import Creations from "./Creations";
import CreationTurns from "./CreationTurns";
import Deletions from "./Deletions";
import Delivery from "./Delivery";
import type Drafts from "./Drafts";
import EditTurns from "./EditTurns";
import Endpoint from "./Endpoint";
import EntityStore from "./EntityStore";
import FreshRecords from "./FreshRecords";
import Groups from "./Groups";
import KnownRecords from "./KnownRecords";
import LateETags from "./LateETags";
import Laundering from "./Laundering";
import ListsBelow from "./ListsBelow";
import Losses from "./Losses";
import LostCreations from "./LostCreations";
import Omissions from "./Omissions";
import Operations from "./Operations";
import Outcomes from "./Outcomes";
import PendingChanges from "./PendingChanges";
import RefusedEntries from "./RefusedEntries";
import RefusedParts from "./RefusedParts";
import RequestQueue from "./RequestQueue";
import type { Entity, ModelParameters, ServiceData } from "./records";
import Saves from "./Saves";
import SecurityToken from "./SecurityToken";
import SelectGaps from "./SelectGaps";
import ServiceDescription from "./ServiceDescription";
import Submissions from "./Submissions";
import Transport from "./Transport";

/**
 * The model's helpers. A request goes from the operations or the pending changes through the queue, the delivery and
 * the transport; its outcome fills the store. Each gets those that it builds on, and reaches others through the model.
 */
export default class Helpers {
  readonly endpoint: Endpoint;
  readonly description: ServiceDescription;
  readonly token: SecurityToken;
  readonly chronicle = new Chronicle();
  readonly listsBelow: ListsBelow;
  readonly store: EntityStore;
  readonly assembled: AssembledEntities;
  readonly selectGaps: SelectGaps;
  readonly groups: Groups;
  readonly laundering: Laundering;
  readonly queue: RequestQueue;
  readonly operations: Operations;
  readonly deletions: Deletions;
  readonly changes: PendingChanges;
  readonly submissions: Submissions;
  readonly editTurns: EditTurns;
  readonly creationTurns: CreationTurns;
  readonly transport: Transport;
  readonly outcomes: Outcomes;
  readonly delivery: Delivery;
  readonly refusedEntries: RefusedEntries;
  readonly shared: ServiceData;
  readonly unanswered = new UnansweredReads();
  private readonly saves = new Saves();
  private readonly losses: Losses;

  /** @param services What the models of each service share, by the address of its `$metadata`. */
  constructor(model: ODataModel, parameters: ModelParameters, services: Record<string, ServiceData>) {
    const endpoint = new Endpoint(model, parameters);
    services[endpoint.metadataUrl] ??= {};
    this.endpoint = endpoint;
    this.shared = services[endpoint.metadataUrl];
    this.description = new ServiceDescription(model, endpoint, this.shared, parameters);
    this.token = new SecurityToken(model, endpoint, this.shared);

    this.listsBelow = new ListsBelow(model, this.chronicle);
    const { metadata } = this.description;
    const settings = {
      metadata,
      headerNames: model.aBindableResponseHeaders,
      createKey: (set: string, values: Values) => model.createKey(set, values),
      onImported: (key: string, members: Entity, isLatest: boolean, isChanged: boolean) => {
        if (isChanged && !conflicts.hasOldETag(key)) this.listsBelow.noteChange(key);
        if (!this.changes.takeRead(key, members)) conflicts.noteOldETag(key);
        else if (isLatest) conflicts.noteETag(key);
      },
      onRedirected: () => model._oBindings.forgetReaders(),
    };
    this.store = new EntityStore(settings, this.chronicle);
    this.assembled = new AssembledEntities(model, this.store);
    this.selectGaps = new SelectGaps(model, this.store);
    this.groups = new Groups(metadata, this.store);
    this.laundering = new Laundering();
    this.queue = new RequestQueue(model, endpoint, this.groups, this.laundering, this.saves, this.chronicle);
    const omissions = new Omissions(model, endpoint, this.store);
    const freshRecords = new FreshRecords(endpoint, omissions);
    const knownRecords = new KnownRecords(model, this.store);
    const hasOldETag = (key: string) => conflicts.hasOldETag(key);
    const callETags = new CallETags(endpoint, this.store, freshRecords, knownRecords, hasOldETag);
    this.operations = new Operations(model, endpoint, this.store, this.queue, callETags);

    this.editTurns = new EditTurns(model, endpoint, this.laundering, () => this.queue.listChanges());
    const forget = (key: string) => this.outcomes.removed(key);
    const onGone = (key: string) => {
      forget(key);
      this.deletions.confirm(key);
    };
    const conflicts = new Conflicts(model, (key) => this.deletions.has(key), onGone, this.store.owners, endpoint);
    const lostCreations = new LostCreations(
      model,
      (...found) => this.outcomes.foundCreated(...found),
      (key) => this.changes.remove(key),
    );
    const creations = new Creations(lostCreations);
    this.deletions = new Deletions(model, this.groups, this.queue, this.operations, creations, conflicts, forget);
    this.changes = new PendingChanges(
      model,
      this.store,
      this.groups,
      this.queue,
      this.operations,
      conflicts,
      lostCreations,
      creations,
      this.deletions,
      this.saves,
    );
    this.refusedEntries = new RefusedEntries(model);
    const refusedParts = new RefusedParts(model, this.refusedEntries);
    this.submissions = new Submissions(
      model,
      this.changes,
      this.store,
      this.groups,
      this.queue,
      this.operations,
      this.editTurns,
      conflicts,
      lostCreations,
      creations,
      this.deletions,
      this.saves,
      refusedParts,
    );
    this.creationTurns = new CreationTurns(() => this.queue.listChanges());
    const lateETags = new LateETags(model, endpoint, freshRecords);
    this.transport = new Transport(
      model,
      endpoint,
      this.token,
      this.editTurns,
      this.creationTurns,
      this.saves,
      lateETags,
      callETags,
      this.unanswered,
    );
    this.losses = new Losses(model);
    this.outcomes = new Outcomes(
      model,
      endpoint,
      this.token,
      this.store,
      this.changes,
      this.laundering,
      this.editTurns,
      conflicts,
      this.losses,
      this.refusedEntries,
      refusedParts,
      omissions,
      lateETags,
      this.chronicle,
    );
    this.delivery = new Delivery(model, endpoint, this.outcomes, this.chronicle);
  }

  get drafts(): Drafts {
    return this.changes.drafts;
  }

  /** Lets go of all reads. What the application has sent is carried through first. */
  destroy(): void {
    this.unanswered.destroy();
    this.changes.close();
    this.queue.flush();
    this.transport.abortReads();
    const saved = this.saves.ended;
    if (saved) saved.then(() => this.end());
    else this.end();
  }

  private end(): void {
    this.losses.tell();
    this.store.forgetAll();
    for (const helper of [this.queue, this.transport, this.deletions, this.changes, this.description]) helper.destroy();
  }
}
