import clock from "../clock";
import type { Seen } from "./PlanPage";
import type Workshop from "./Workshop";
import { type Place, tell } from "./Workshop";

interface Job {
  /** All places that the service has had for it, with "nowhere" after it was deleted. */
  stored: string[];
  /** How many of those the page has heard of. */
  known: number;
  /** All places where the planner has seen it, or has put it. */
  seen: Set<string>;
  /** All places where the planner has put it. */
  meant: Set<string>;
  /** Where the planner has put it last, unless a colleague has moved it on from there, or the page has told otherwise. */
  wanted?: string;
  /** Whether it was a colleague who has changed it last. */
  isOfOthers: boolean;
  /** The page has told that it shows the place later. Its model may have heard of that by now. */
  isAwaited?: boolean;
}

const NOWHERE = "nowhere";

const SHOWN_LATER = /^There is no connection\. The place of "(.+)" on (.+) is shown as soon as there is one\.$/;

/** What the page says, and when that is true. A lost answer is one for lack of a connection. */
const MESSAGES: [text: RegExp, isTrue: (job: Job, hasFailed: boolean) => boolean][] = [
  [/^There is no connection\. "(.+)" on (.+) is moved as soon as there is one\.$/, (_job, hasFailed) => hasFailed],
  [SHOWN_LATER, (_job, hasFailed) => hasFailed],
  [/^Somebody else has deleted "(.+)" on (.+)\.$/, ({ stored }) => stored.at(-1) === NOWHERE],
  [/^Somebody else has moved "(.+)" on (.+) meanwhile\. You now see where it is\.$/, ({ isOfOthers }) => isOfOthers],
  [/^"(.+)" on (.+) could not be moved\. It is fixed\.$/, ({ wanted, isAwaited }) => Boolean(wanted || isAwaited)],
];

/**
 * What planners may trust in: what is stored is what was meant, and is shown; nobody's move is undone unseen; each message
 * is true; and a move that can't be stored is told.
 */
export default class Trust {
  fault?: string;
  private readonly jobs: Map<string, Job>;
  private hasFailed = false;
  private knowsOfLine = false;

  constructor(private readonly workshop: Workshop) {
    const start = (place: Place): Job => {
      const stored = [tell(place)];
      return { stored, known: 1, seen: new Set(stored), meant: new Set(), isOfOthers: false };
    };
    this.jobs = new Map([...workshop.places].map(([id, place]) => [id, start(place)]));
  }

  private job = (id: string) => this.jobs.get(id) as Job;

  /** Where a job has been put, as long as that is neither stored nor told otherwise. */
  private openPlaceOf(id: string): string | undefined {
    const { wanted } = this.job(id);
    return wanted === this.placeOf(id) ? undefined : wanted;
  }

  private placeOf(id: string): string {
    const place = this.workshop.places.get(id);
    return place ? tell(place) : NOWHERE;
  }

  blame(fault: string): void {
    this.fault ??= fault;
  }

  see(seen: Map<string, Seen>): void {
    for (const [id, { place }] of seen) this.job(id).seen.add(tell(place));
  }

  /** The planner puts a job somewhere. */
  mean(id: string, place: Place): void {
    const job = this.job(id);
    const now = tell(place);
    job.seen.add(now);
    job.meant.add(now);
    // Back where the page takes it to be stored: nothing is left to send, and a colleague's move is yet to be heard of.
    const isBack = job.isOfOthers && now === job.stored[job.known - 1];
    job.wanted = isBack ? undefined : now;
  }

  noteColleague(id: string): void {
    const job = this.job(id);
    if (job.wanted === job.stored.at(-1)) job.wanted = undefined;
    job.stored.push(this.placeOf(id));
    job.isOfOthers = true;
  }

  noteFailure(): void {
    this.hasFailed = true;
  }

  /** A request has been carried out. @returns What to do when its answer arrives. */
  noteAnswer(answer: string): () => void {
    const heard: (() => void)[] = [];
    const isOfAll = this.workshop.sets.Resources.every(({ id }) => answer.includes(`Resources('${id}')`));
    for (const [id, job] of this.jobs) {
      const [former, now] = [job.stored.at(-1) as string, this.placeOf(id)];
      if (former !== now) this.noteMove(id, former, now);
      const { length } = job.stored;
      if (former === now && !answer.includes(`Jobs('${id}')`) && !(isOfAll && now === NOWHERE)) continue;
      heard.push(() => {
        job.known = Math.max(job.known, length);
      });
    }
    return () => {
      for (const hear of heard) hear();
    };
  }

  private noteMove(id: string, former: string, now: string): void {
    const job = this.job(id);
    if (!job.meant.has(now)) this.blame(`${id} is stored on ${now}, which nobody meant`);
    if (!job.seen.has(former) && !agree(former, now, job.seen))
      this.blame(`a colleague had put ${id} on ${former}, which is undone unseen`);
    job.stored.push(now);
    job.isOfOthers = false;
  }

  /** The page tells the planner something. */
  hear(text: string): void {
    const [known, isTrue] = MESSAGES.find(([each]) => each.test(text)) ?? [];
    const [, id, machine] = known?.exec(text) ?? [];
    const job = this.jobs.get(id);
    if (!job || !isTrue?.(job, this.hasFailed)) this.blame("that isn't true");
    const machineId = this.workshop.machineNamed(machine);
    if (!job || ![...job.seen].some((place) => place.startsWith(`${machineId},`))) this.blame("it was never there");
    const isOfLine = text.startsWith("There is no connection.");
    // What else is told of the same moves says nothing of it.
    if (isOfLine) this.hasFailed = false;
    this.knowsOfLine ||= isOfLine;
    if (job && known !== MESSAGES[0][0]) job.wanted = undefined;
    if (job) job.isAwaited = known === SHOWN_LATER;
  }

  /** The page tells that it couldn't read the plan anew. */
  hearOfOldPlaces(): void {
    for (const job of this.jobs.values()) job.isAwaited = true;
  }

  /** @param differs Looks at the page. What has just arrived is shown a moment later. */
  async expect(differs: () => string | undefined): Promise<void> {
    if (!differs()) return;
    await clock.pass(50);
    const fault = differs();
    if (fault) this.blame(fault);
  }

  /** Whether a job isn't shown where it has just been put. */
  misplaced(seen: Map<string, Seen>): string | undefined {
    for (const [id, { place }] of seen) {
      const open = this.openPlaceOf(id);
      if (open && open !== tell(place)) return `${id} is shown on ${tell(place)}, not on ${open}, where it was put`;
    }
    return undefined;
  }

  /** Whether the page shows something else than what it has heard of, once all answers have come. */
  untrue(seen: Map<string, Seen>, draws: (place: Place) => boolean): string | undefined {
    for (const [id, job] of this.jobs) {
      if (this.openPlaceOf(id) || job.known < job.stored.length) continue;
      const [stored, shown] = [this.workshop.places.get(id), seen.get(id)?.place];
      const [now, place] = [stored, shown].map((one) => (one ? tell(one) : NOWHERE));
      if (now === place) job.isAwaited = false;
      else if (!job.isAwaited && (shown || (stored && draws(stored))))
        return `${id} is shown on ${place}, but stored on ${now}`;
    }
    return this.misplaced(seen);
  }

  /** Answers have been missing for long. */
  checkWaits(): void {
    if (!this.knowsOfLine) this.checkEnd();
  }

  /** There has been a connection for long enough. */
  endWaits(): void {
    for (const job of this.jobs.values()) job.isAwaited = false;
  }

  checkEnd(): void {
    for (const id of this.jobs.keys()) {
      const open = this.openPlaceOf(id);
      if (open) this.blame(`${id} was put on ${open}; that is neither stored nor told`);
    }
  }
}

/** Whether a colleague has only put a job where the planner wants it, too: on the same machine, or to the same days. */
function agree(theirs: string, own: string, seen: Set<string>): boolean {
  const [[machine, days], [ownMachine, ownDays]] = [theirs, own].map((place) => place.split(", "));
  return [...seen].some((place) => {
    const [seenMachine, seenDays] = place.split(", ");
    return (machine === ownMachine && days === seenDays) || (days === ownDays && machine === seenMachine);
  });
}
