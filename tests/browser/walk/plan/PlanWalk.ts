import MessageBox from "vek/m/MessageBox";
import MessageToast from "vek/m/MessageToast";
import metadata from "../../../../server/odata/services/plan/metadata.xml?raw";
import { V2Service } from "../../../../server/odata/V2Service.js";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import PlanPage, { type Seen } from "./PlanPage";
import type { Colleague, Step } from "./steps";
import Trust from "./Trust";
import Workshop, { type Place } from "./Workshop";

const ROOT = "/odata/plan/sample/";
/** Long enough for a move, and for what is read after it. */
const MOMENT = 400;
/** Who has heard nothing for so long takes a move to be stored. */
const PATIENCE = 15_000;
/** Between two strokes of a key that is held. */
const REPEAT = 30;
/** The days that the plan reaches. */
const [FIRST, LAST] = [-6, 45];

/** A planner who drags jobs about, with mouse and keys, while a colleague works in the same plan. */
export default class PlanWalk {
  private readonly network = new Network(ROOT);
  private readonly workshop = new Workshop(ROOT, metadata);
  private readonly page: PlanPage;
  private readonly trust = new Trust(this.workshop);
  private readonly former = { error: MessageBox.error, show: MessageToast.show, reportError: globalThis.reportError };
  readonly story: string[] = [];
  /** The job that the planner has had in hand last. */
  private focused = "";

  /** @returns The story, if it ends in a fault. */
  static take(steps: Step[]): Promise<string | undefined> {
    return tellStory(() => new PlanWalk(), steps);
  }

  private constructor() {
    const { trust } = this;
    const service = new V2Service(this.workshop, () => metadata);
    let answer = "";
    const handle = (request: Parameters<typeof service.handle>[0]) => {
      const given = service.handle(request);
      answer = given.body ?? "";
      return given;
    };
    const onCarriedOut = () => trust.noteAnswer(answer);
    this.network.connect({ handle }, { onCarriedOut, onFailed: () => trust.noteFailure() });
    MessageToast.show = (text) => {
      this.story.push(`  toast: ${text}`);
      if (text === "The data could not be loaded") trust.hearOfOldPlaces();
    };
    MessageBox.error = (text, ...more) => {
      this.story.push(`  the page says: ${text}`);
      // An answer that is late may never come.
      if (this.network.isBusy) trust.noteFailure();
      trust.hear(String(text));
      this.former.error(text, ...more);
    };
    globalThis.reportError = (error) => trust.blame(String(error?.stack ?? error));
    this.page = new PlanPage();
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await clock.pass(MOMENT);
    for (const step of steps) {
      await this.answer();
      this.trust.see(this.page.look());
      if (step.failure) this.network.failNext(step.failure);
      const told = await this.carryOut(step);
      if (!told) continue;
      const failure = step.failure ? `, while a request ${step.failure}` : "";
      this.story.push(told + failure + (step.isHasty ? ", and at once:" : ""));
      // The next frame shows it.
      await clock.pass(20);
      await this.trust.expect(() => this.trust.misplaced(this.page.look()));
      if (!step.isHasty) await clock.pass(MOMENT);
      if (!step.isHasty && !this.network.isBusy) await this.compare();
      if (this.trust.fault) return this.trust.fault;
    }
    await this.finish();
    return this.trust.fault;
  }

  /** Whatever has happened, nothing may keep page and service from agreeing now. */
  private async finish(): Promise<void> {
    if (this.network.isBusy) {
      await clock.pass(PATIENCE);
      this.trust.checkWaits();
    }
    this.network.failNext();
    this.network.speedUp();
    for (let round = 0; round < 12; round++) {
      await clock.pass(3000);
      await this.answer();
    }
    this.trust.endWaits();
    await this.compare();
    this.trust.checkEnd();
    this.page.chart.getModel()?.refresh(true);
    await clock.pass(MOMENT);
    await this.compare();
  }

  private compare(): Promise<void> {
    const { page, trust } = this;
    return trust.expect(() => trust.untrue(page.look(), (place) => page.draws(place)) ?? page.misread());
  }

  private async answer(): Promise<void> {
    while (this.page.answer()) await clock.pass(MOMENT);
  }

  private async carryOut(step: Step): Promise<string | undefined> {
    const { page, network, workshop } = this;
    switch (step.do) {
      case "clicks": {
        const grip = page.gripOf(step.job);
        if (!grip) return undefined;
        page.click(grip, step.withCtrl);
        this.focused = step.job;
        return `${step.job} is clicked${step.withCtrl ? " with Ctrl" : ""}`;
      }
      case "drags":
        return this.drag(step);
      case "holds":
        return this.hold(step.key, step.times);
      case "presses":
        page.body.focus();
        page.press(step.key);
        this.focused = page.told ?? "";
        return `${step.key} is pressed`;
      case "scrolls":
        page.scroll(step.share);
        return `the plan is scrolled to ${step.share}`;
      case "folds":
        page.fold(step.row);
        return `the shop in row ${step.row} is folded`;
      case "is fixed": {
        const isFree = workshop.fixed.delete(step.job);
        if (!isFree) workshop.fixed.add(step.job);
        return `${step.job} is ${isFree ? "free again" : "fixed"}`;
      }
      case "line":
        network[step.becomes]();
        return `the line: ${step.becomes}`;
      case "one arrives":
        network.deliver("first");
        return "a request or an answer arrives";
      default:
        return this.meddle(step);
    }
  }

  private meddle(step: Colleague): string | undefined {
    const { workshop, trust } = this;
    const place = workshop.places.get(step.job);
    if (!place) return undefined;
    if (step.do === "colleague deletes") {
      workshop.delete(step.job);
      trust.noteColleague(step.job);
      return `a colleague deletes ${step.job}`;
    }
    const { machine, start } = step;
    workshop.put(step.job, { machine, start, end: start + place.end - place.start });
    trust.noteColleague(step.job);
    return `a colleague moves ${step.job} to ${machine}, ${start}`;
  }

  private async drag({ job, days, rows, meanwhile }: Extract<Step, { do: "drags" }>): Promise<string | undefined> {
    const { page } = this;
    const grip = page.gripOf(job);
    if (!grip) return undefined;
    const pointAfter = (way: number): [number, number] => [
      grip[0] + way * page.dayWidth,
      grip[1] + rows * page.rowHeight,
    ];
    let way = days;
    while (way && !page.isInside([pointAfter(way)[0], grip[1]])) way -= Math.sign(way);
    const target = pointAfter(way);
    const isInside = page.isInside(target);
    const before = page.look();
    this.focused = job;
    page.send("mousedown", grip);
    page.send("mousemove", [grip[0] + 10, grip[1]]);
    page.send("mousemove", isInside ? target : grip);
    if (!isInside) page.leave();
    const told = meanwhile && this.meddle(meanwhile);
    if (told) this.story.push(`${job} is being dragged; meanwhile`, told);
    if (meanwhile) await clock.pass(MOMENT);
    const seen = page.look();
    // What lies over the plan by now takes the pointer away from it.
    if (page.isCovered) page.leave();
    const machine = isInside && !page.isCovered ? page.rowAt(target[1]) : undefined;
    // What a colleague has moved to other days slips out of the hand.
    const isInHand = seen.get(job)?.place.start === before.get(job)?.place.start;
    if (machine?.startsWith("M") && seen.has(job) && isInHand)
      this.mean(movedWith(job, before), seen, way, job, machine);
    page.send("mouseup", target);
    return `${job} is dragged by ${way} days to ${isInside ? (machine ?? "below the machines") : "beside the plan"}`;
  }

  /**
   * What a move by so many days means for each of the jobs. Those on the grabbed one's machine go along to another. All stop
   * where one reaches an end of the plan.
   */
  private mean(jobs: string[], seen: Map<string, Seen>, way: number, grabbed?: string, target?: string): void {
    const spaces = jobs.map((id) => {
      const { start, end } = (seen.get(id) as Seen).place;
      return way > 0 ? LAST - end : start - FIRST;
    });
    const days = Math.sign(way) * Math.min(Math.abs(way), Math.max(Math.min(...spaces), 0));
    const former = seen.get(grabbed ?? "")?.place.machine;
    for (const id of jobs) {
      const place = seen.get(id)?.place;
      if (!place) continue;
      const machine = target && place.machine === former ? target : place.machine;
      if (days || machine !== place.machine) this.trust.mean(id, moved({ ...place, machine }, days));
    }
  }

  private async hold(key: "ArrowLeft" | "ArrowRight", times: number): Promise<string | undefined> {
    const { page, trust } = this;
    // Who moves jobs looks at them.
    page.scroll(0.5);
    await clock.pass(REPEAT);
    page.body.focus();
    const days = key === "ArrowRight" ? page.direction : -page.direction;
    const moving = new Set<string>();
    for (let count = 0; count < times; count++) {
      const seen = page.look();
      trust.see(seen);
      const selected = selectedIn(seen);
      // With nothing selected, it is the job that the planner has had in hand last, if the page knows it still.
      const jobs = selected.length ? selected : [this.focused].filter((id) => seen.has(id));
      const before = jobs.map((id) => page.startOf(id));
      const isHeard = document.activeElement === page.body;
      page.press(key, true);
      if (isHeard && (selected.length || jobs.some((id, index) => page.startOf(id) !== before[index]))) {
        this.mean(jobs, seen, days);
        for (const id of jobs) moving.add(id);
      }
      page.scroll();
      await clock.pass(REPEAT);
    }
    return `Ctrl and ${key} are pressed ${times} times, for ${[...moving].join(" and ") || "nothing"}`;
  }

  async end(): Promise<void> {
    this.network.speedUp();
    await clock.pass(MOMENT);
    await this.answer();
    this.page.destroy();
    await clock.pass(10_000);
    this.network.close();
    globalThis.reportError = this.former.reportError;
    Object.assign(MessageBox, { error: this.former.error });
    Object.assign(MessageToast, { show: this.former.show });
  }
}

/** Who drags a selected job drags all that are selected. */
function movedWith(job: string, seen: Map<string, Seen>): string[] {
  if (!seen.get(job)?.isSelected) return [job];
  return selectedIn(seen);
}

const selectedIn = (seen: Map<string, Seen>) => [...seen].filter(([, { isSelected }]) => isSelected).map(([id]) => id);

const moved = ({ machine, start, end }: Place, days: number): Place => ({
  machine,
  start: start + days,
  end: end + days,
});
