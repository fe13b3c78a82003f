import { EntityStore } from "../../EntityStore.js";

const SHOPS = { Machining: ["Lathe 1", "Lathe 2"], Finishing: ["Paint booth", "Test bench"] };
const ORDERS = ["Pump housings", "Drive shafts", "Valve blocks"];

/** A workshop's January: each order passes all machines in turn. Rows are `Resources` with `jobs` expanded. */
export default class Plan extends EntityStore {
  constructor(root, metadata) {
    const Resources = Object.entries(SHOPS).flatMap(([name, machines], shop) => [
      { id: `S${shop}`, parentId: null, level: 0, drillState: "collapsed", type: "shop", name },
      ...machines.map((machine, index) => ({
        id: `M${shop}${index}`,
        parentId: `S${shop}`,
        level: 1,
        drillState: "leaf",
        type: "machine",
        name: machine,
      })),
    ]);
    const machines = Resources.filter(({ type }) => type === "machine");
    const day = (number) => new Date(Date.UTC(2027, 0, 4 + number));
    const routes = ORDERS.map((name, order) =>
      machines.map(({ id: resourceId }, step) => {
        const start = 5 * order + 4 * step;
        return { id: `J${order}${step}`, resourceId, name, startTime: day(start), endTime: day(start + 3) };
      }),
    );
    const Links = routes.flatMap((jobs) =>
      jobs.slice(1).map((job, index) => {
        const former = jobs[index];
        return { id: `L${job.id}`, fromRow: former.resourceId, from: former.id, toRow: job.resourceId, to: job.id };
      }),
    );
    super(root, metadata, { Resources, Jobs: routes.flat(), Links });
  }

  /** Two planners can work at the same time: neither may undo the other's move without knowing. */
  etagOf(set, { startTime, endTime, resourceId }) {
    return set === "Jobs" ? `W/"${Number(startTime)}-${Number(endTime)}-${resourceId}"` : undefined;
  }

  /** A job's links go along to another machine. */
  finish() {
    const machineOf = (id) => this.sets.Jobs.find((job) => job.id === id)?.resourceId;
    for (const link of this.sets.Links) {
      link.fromRow = machineOf(link.from) ?? link.fromRow;
      link.toRow = machineOf(link.to) ?? link.toRow;
    }
  }
}
