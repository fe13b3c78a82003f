import { Refusal } from "../../../../server/odata/Refusal.js";
import Plan from "../../../../server/odata/services/plan/index.js";

interface Job {
  id: string;
  name: string;
  resourceId: string;
  startTime: Date;
  endTime: Date;
}

/** Where a job is: on which machine, and from which day of January to which. */
export interface Place {
  machine: string;
  start: number;
  end: number;
}

const DAY = 86_400_000;
const FIRST = Date.UTC(2027, 0, 1);

export const toDay = (time: Date | number) => Math.round(((Number(time) - FIRST) / DAY) * 100) / 100 + 1;
const toTime = (day: number) => new Date(FIRST + (day - 1) * DAY);

export const tell = ({ machine, start, end }: Place) => `${machine}, ${start} to ${end}`;

/** The plan's service, with a colleague who works in it, too. Each job has a name of its own, by which messages are known. */
export default class Workshop extends Plan {
  declare sets: { Jobs: Job[]; Resources: { id: string; name: string; type: string }[]; Links: object[] };
  /** The jobs that the service lets nobody move. */
  readonly fixed = new Set<string>();

  constructor(root: string, metadata: string) {
    super(root, metadata);
    for (const job of this.sets.Jobs) job.name = job.id;
  }

  update(set: string, job: Job, values: Partial<Job>): void {
    if (this.fixed.has(job.id)) throw new Refusal(400, "It is fixed.", undefined, undefined);
    super.update(set, job, values);
  }

  /** By id. */
  get places(): Map<string, Place> {
    const place = ({ resourceId, startTime, endTime }: Job) => ({
      machine: resourceId,
      start: toDay(startTime),
      end: toDay(endTime),
    });
    return new Map(this.sets.Jobs.map((job) => [job.id, place(job)]));
  }

  machineNamed(name: string): string | undefined {
    return this.sets.Resources.find((one) => one.name === name)?.id;
  }

  put(id: string, { machine, start, end }: Place): void {
    this.edit(`Jobs('${id}')`, { resourceId: machine, startTime: toTime(start), endTime: toTime(end) });
    this.finish();
  }

  delete(id: string): void {
    this.sets.Jobs = this.sets.Jobs.filter((job) => job.id !== id);
  }
}
