import type { VekEvent } from "vek/ui/base/Event";
import HashChanger from "./HashChanger";

export type HistoryDirection = "NewEntry" | "Forwards" | "Backwards" | "Unknown";

/** Of one address, until the user is back at one from before. */
export interface Visit {
  hash: string;
}

let shared: History | undefined;

/** Follows the hashes of this page, to tell whether a change went back or forth. The browser does not say. */
export default class History {
  aHistory: string[];
  iHistoryPosition = 0;
  _sDirection?: HistoryDirection;
  /** How the app itself is about to change the hash. */
  _sExpected?: "hashSet" | "hashReplaced";
  _oHashChanger!: HashChanger;
  /** The visits that have led to the present one, which is the last. */
  private way: Visit[] = [];

  constructor(changer: HashChanger) {
    this.aHistory = [changer.getHash()];
    this._setHashChanger(changer);
  }

  static getInstance(): History {
    shared ??= new History(HashChanger.getInstance());
    return shared;
  }

  /** Of the last change (nothing before the first), or of a change to the given hash. */
  getDirection(hash?: string): HistoryDirection | undefined {
    if (hash === undefined) return this._sDirection;
    const isPrevious = hash === this.getPreviousHash();
    const isNext = hash === this.aHistory[this.iHistoryPosition + 1];
    if (isPrevious && isNext) return "Unknown";
    return isPrevious ? "Backwards" : isNext ? "Forwards" : "NewEntry";
  }

  /** Nothing where going back would leave the app. */
  getPreviousHash(): string | undefined {
    return this.aHistory[this.iHistoryPosition - 1];
  }

  /** The present one, also for those who hear of a new hash before the history does. */
  _getVisit(): Visit {
    const hash = this._oHashChanger.getHash();
    const known = this.way.findIndex((visit) => visit.hash === hash);
    if (known < 0) this.way.push({ hash });
    else this.way.length = known + 1;
    return this.way[this.way.length - 1];
  }

  /** Whether the user has gone back to where they were before it. */
  _hasEnded(visit: Visit): boolean {
    return !this.way.includes(visit);
  }

  _setHashChanger(changer: HashChanger): void {
    this._oHashChanger = changer;
    changer.attachEvent("hashChanged", this._onHashChanged, this);
    for (const id of OWN_CHANGES) changer.attachEvent(id, this._onOwnChange, this);
  }

  _unRegisterHashChanger(): void {
    this._oHashChanger.detachEvent("hashChanged", this._onHashChanged, this);
    for (const id of OWN_CHANGES) this._oHashChanger.detachEvent(id, this._onOwnChange, this);
  }

  _onOwnChange(event: VekEvent): void {
    const changes = event.getParameter("sHash") !== this._oHashChanger.getHash();
    this._sExpected = changes ? (event.getId() as History["_sExpected"]) : undefined;
  }

  _onHashChanged(event: VekEvent): void {
    const hash: string = event.getParameter("newHash");
    const expected = this._sExpected;
    this._getVisit();
    this._sExpected = undefined;
    if (hash === this.aHistory[this.iHistoryPosition]) return;
    if (expected === "hashReplaced") {
      this._sDirection = "Unknown";
      this.aHistory[this.iHistoryPosition] = hash;
      return;
    }
    this._sDirection = expected ? "NewEntry" : this.getDirection(hash);
    if (this._sDirection === "NewEntry") this.aHistory.splice(this.iHistoryPosition + 1, Infinity, hash);
    // Between two equal neighbours, back is the more common way.
    this.iHistoryPosition += ["Backwards", "Unknown"].includes(this._sDirection as string) ? -1 : 1;
  }
}

const OWN_CHANGES = ["hashSet", "hashReplaced"];
