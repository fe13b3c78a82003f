import type { Values } from "../../../types";
import Heart from "../../sync/Heart";
import type { Change, Save } from "../../sync/types";
import UnansweredReads from "../../UnansweredReads";
import type ODataModel from "../ODataModel";
import AssembledEntities from "./AssembledEntities";
import Changes from "./Changes";
import Chronicle from "./Chronicle";
import Deletions from "./Deletions";
import Delivery from "./Delivery";
import Drafts from "./Drafts";
import EditsWithoutValue from "./EditsWithoutValue";
import Endpoint from "./Endpoint";
import EntityStore from "./EntityStore";
import Groups from "./Groups";
import Inquiries from "./Inquiries";
import Laundering from "./Laundering";
import ListsBelow from "./ListsBelow";
import Losses from "./Losses";
import LostCreations from "./LostCreations";
import Omissions from "./Omissions";
import Operations from "./Operations";
import Outcomes from "./Outcomes";
import plainMembersOf from "./plainMembersOf";
import RefusedEntries from "./RefusedEntries";
import RefusedParts from "./RefusedParts";
import RequestQueue from "./RequestQueue";
import type { Entity, Journey, ModelParameters, ServiceData } from "./records";
import Saves from "./Saves";
import SecurityToken from "./SecurityToken";
import SelectGaps from "./SelectGaps";
import Sending from "./Sending";
import ServiceDescription from "./ServiceDescription";
import ServiceRecords from "./ServiceRecords";
import Submissions from "./Submissions";
import Transport from "./Transport";

/**
 * The model's helpers. A request goes from the operations or the user's changes through the queue, the heart, which knows when it
 * may leave, the delivery and the transport; its outcome fills the store. Each gets those that it builds on, and reaches others
 * through the model.
 */
export default class Helpers {
  readonly endpoint: Endpoint;
  readonly description: ServiceDescription;
  readonly token: SecurityToken;
  readonly chronicle: Chronicle;
  readonly listsBelow: ListsBelow;
  readonly store: EntityStore;
  readonly records: ServiceRecords;
  readonly heart: Heart;
  readonly assembled: AssembledEntities;
  readonly selectGaps: SelectGaps;
  readonly groups: Groups;
  readonly laundering: Laundering;
  readonly queue: RequestQueue;
  readonly operations: Operations;
  readonly lostCreations: LostCreations;
  readonly deletions: Deletions;
  readonly changes: Changes;
  readonly drafts: Drafts;
  readonly submissions: Submissions;
  readonly inquiries: Inquiries;
  readonly sending: Sending;
  readonly transport: Transport;
  readonly outcomes: Outcomes;
  readonly delivery: Delivery;
  readonly refusedEntries: RefusedEntries;
  readonly shared: ServiceData;
  readonly unanswered = new UnansweredReads();
  readonly withoutValue = new EditsWithoutValue();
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

    const onGone = (key: string) => this.outcomes.removed(key);
    this.chronicle = new Chronicle(() => this.heart.tick());
    this.listsBelow = new ListsBelow(model, this.chronicle);
    const { metadata } = this.description;
    const settings = {
      metadata,
      headerNames: model.aBindableResponseHeaders,
      createKey: (set: string, values: Values) => model.createKey(set, values),
      onRead: (key: string, members: Entity, journey?: Journey) => {
        const { heart } = this;
        const isFollowed = heart.readings.isFollowed(this.store.entities[key]) || heart.readings.isGone(key);
        if (!isFollowed && !heart.changesOf(key).length) return true;
        return heart.tell(key, plainMembersOf(members), journey?.turn ?? heart.tick(), members.__metadata.etag);
      },
      onChanged: (key: string) => this.listsBelow.noteChange(key),
      onRedirected: () => model._oBindings.forgetReaders(),
    };
    this.store = new EntityStore(settings, this.chronicle);
    this.records = new ServiceRecords(model, this.store, this.chronicle, onGone);
    const listener = {
      onSettled: (change: Change) => {
        this.deletions.settle(change);
        if (change.state === "refused") this.refusedEntries.keep(change);
      },
      onSaved: (save: Save) => {
        this.deletions.noteSave(save);
        this.sending.end(save);
      },
    };
    this.heart = new Heart(this.records, listener, () => performance.now());
    this.assembled = new AssembledEntities(model, this.store);
    this.selectGaps = new SelectGaps(model, this.store);
    this.groups = new Groups(metadata, this.store);
    this.laundering = new Laundering();
    const { heart, store, groups, laundering, saves, chronicle, records } = this;
    this.queue = new RequestQueue(model, endpoint, groups, laundering, saves, chronicle, heart);
    const omissions = new Omissions(model, endpoint, store);
    this.operations = new Operations(model, endpoint, store, this.queue);
    const { queue, operations } = this;
    this.lostCreations = new LostCreations(model);
    this.deletions = new Deletions(model, heart, groups, operations, this.lostCreations);
    this.changes = new Changes(model, heart, records, store, groups, queue, this.lostCreations, this.deletions);
    this.drafts = new Drafts(model, this.changes, store, operations);
    this.refusedEntries = new RefusedEntries(model, heart);
    const refusedParts = new RefusedParts(model, heart, this.refusedEntries);
    const { changes } = this;
    this.submissions = new Submissions(model, heart, changes, store, groups, queue, operations, saves, refusedParts);
    this.inquiries = new Inquiries(model, heart, records, onGone, () => this.sending.pump());
    this.sending = new Sending(model, heart, records, this.inquiries);
    this.transport = new Transport(model, endpoint, this.token, saves, this.unanswered);
    this.losses = new Losses(model);
    this.outcomes = new Outcomes(
      model,
      endpoint,
      this.token,
      store,
      heart,
      changes,
      records,
      this.sending,
      laundering,
      this.losses,
      this.refusedEntries,
      refusedParts,
      omissions,
      chronicle,
    );
    this.delivery = new Delivery(model, endpoint, this.outcomes, chronicle, this.sending);
  }

  /** Lets go of all reads. What the application has sent is carried through first. */
  destroy(): void {
    this.unanswered.destroy();
    this.withoutValue.giveUp();
    this.queue.flush();
    this.transport.abortReads();
    const saved = this.saves.ended;
    if (saved) saved.then(() => this.end());
    else this.end();
  }

  private end(): void {
    this.losses.tell();
    this.store.forgetAll();
    for (const helper of [this.queue, this.transport, this.changes, this.description]) helper.destroy();
  }
}
