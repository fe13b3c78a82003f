/*
 * Plays a drawn list of steps on a planning calendar in a scroll container and tells the story if
 * people in view move or a click reaches the wrong appointment. The steps of others change the
 * array in the JSON model, from which the calendar's rows are bound. After a step the walk waits
 * for the page to settle, compares positions with those noted before, and notes them anew. Each
 * walk builds its own controls and removes them at its end, also after an error.
 */
import PlanningCalendar from "vek/m/PlanningCalendar";
import PlanningCalendarRow from "vek/m/PlanningCalendarRow";
import ScrollContainer from "vek/m/ScrollContainer";
import JSONModel from "vek/ui/model/json/JSONModel";
import CalendarAppointment from "vek/ui/unified/CalendarAppointment";
import createDice from "../dice";
import user from "../user";

type Work =
  /** Appointments that begin together lie above each other. */
  | { do: "comes"; place: number; appointments: number }
  | { do: "goes"; place: number }
  | { do: "scrolls"; by: number }
  | { do: "clicks"; y: number };

export type Step = Work & {
  /** The next step comes before the page has drawn this one. */
  isHasty: boolean;
};

/**
 * Draws 13 steps, all choices coming from the dice made of the seed.
 */
export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const place = () => pick([0, 3, 8, 12, 15, 19, 22, 29]);
  // Functions rather than ready steps, so that the dice are thrown just for the kind that is
  // picked.
  const kinds: (() => Work)[] = [
    () => ({ do: "comes", place: place(), appointments: pick([0, 1, 4]) }),
    () => ({ do: "goes", place: place() }),
    () => ({ do: "scrolls", by: pick([-700, -90, 60, 300, 900]) }),
    () => ({ do: "clicks", y: pick([30, 150, 290, 380]) }),
  ];
  // Leaves the top of the list first, because findMoved gives no verdict there.
  const first: Step = { do: "scrolls", by: pick([300, 900, 1500]), isHasty: false };
  return [first, ...Array.from({ length: 12 }, () => ({ ...pick(kinds)(), isHasty: pick([true, false, false]) }))];
}

const HOUR = 3_600_000;
/**
 * Months count from 0, so this is 1 June, 8 o'clock local time.
 */
const START = new Date(2027, 5, 1, 8);
const frame = () => new Promise(requestAnimationFrame);

/** Somebody looks at a calendar of many people, of whom others add and remove some. What is in view has to stay there. */
export default class PeopleWalk {
  /**
   * Only goes up, so a newcomer never gets the name of somebody who has left. Finding people again
   * by name relies on that.
   */
  private count = 0;
  private readonly model = new JSONModel({ people: [] });
  private readonly calendar = new PlanningCalendar({ startDate: START }).setModel(this.model);
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly container = new ScrollContainer({ height: "400px", vertical: true, content: [this.calendar] });
  /**
   * Shared by the bindings of all rows, none of which owns it; therefore end() has to destroy it.
   */
  private readonly template = new CalendarAppointment({ startDate: "{from}", endDate: "{to}", title: "{title}" });
  private readonly story: string[] = [];
  private clicked?: string;

  /** @returns The story, if it ends in a fault. */
  static async take(steps: Step[]): Promise<string | undefined> {
    const walk = new PeopleWalk();
    try {
      return await walk.run(steps);
    } finally {
      walk.end();
    }
  }

  private constructor() {
    // P1 gets four appointments, P2 one, P3 none, P4 four again, which makes rows of different
    // heights. The rows aren't bound yet, so no refresh is needed.
    for (let place = 0; place < 30; place++) this.people.push(this.createPerson([4, 1, 0][place % 3]));
    const appointments = { path: "appointments", template: this.template, templateShareable: true };
    this.calendar.bindAggregation("rows", {
      path: "/people",
      template: new PlanningCalendarRow({ title: "{name}", appointments }),
      templateShareable: false,
    });
    this.calendar.attachAppointmentSelect((event) => {
      this.clicked = event.getParameter("appointment")?.getTitle();
    });
    this.container.placeAt(this.host);
  }

  /**
   * The model's own array, not a copy: changing it changes the data, but bindings learn of it only
   * by a refresh.
   */
  private get people(): object[] {
    return this.model.getProperty("/people");
  }

  /**
   * The appointments bear the person's name as title, so that a click can be checked against the
   * text on the page. All last from 8 to 11 o'clock.
   */
  private createPerson(appointments: number): object {
    const name = `P${++this.count}`;
    const appointment = { title: name, from: START, to: new Date(+START + 3 * HOUR) };
    return { name, appointments: Array.from({ length: appointments }, () => ({ ...appointment })) };
  }

  private async run(steps: Step[]): Promise<string | undefined> {
    await this.settle();
    let before = this.look();
    const isOthers = ({ do: does }: Step) => does === "comes" || does === "goes";
    for (const [index, step] of steps.entries()) {
      // Steps of others never return a fault here, so going on to the next one without waiting
      // loses nothing.
      const fault = this.carryOut(step);
      const next = steps[index + 1];
      // Only others are so quick: a hand comes after the page has drawn.
      if (step.isHasty && isOthers(step) && next && isOthers(next)) continue;
      await this.settle();
      // After several hasty steps, "before" is still the view ahead of the first of them. The
      // user's own scrolling may move people, so it isn't compared.
      const moved = isOthers(step) ? this.findMoved(before) : undefined;
      if (fault || moved) return [...this.story, `* ${fault || moved}`].join("\n  ");
      before = this.look();
    }
    return undefined;
  }

  /** Also the second frame may still change heights. */
  private async settle(): Promise<void> {
    // Renders outstanding changes now instead of at the next rendering task, so that the frames
    // come after it.
    vek.ui.getCore().applyChanges();
    await frame();
    await frame();
  }

  private get scroller(): HTMLElement {
    return this.container.getDomRef() as HTMLElement;
  }

  /** The people in view, and where each of them is. */
  private look(): Map<string, number> {
    const edge = this.scroller.getBoundingClientRect();
    return new Map(
      this.calendar.getRows().flatMap((row): [string, number][] => {
        const box = row.getColumnListItem().getDomRef()?.getBoundingClientRect();
        // A row counts once more than a pixel of it shows below the upper edge. Entries keep the
        // order of the rows, so the first one is the topmost.
        return box && box.bottom > edge.top + 1 && box.top < edge.bottom ? [[row.getTitle(), Math.round(box.top)]] : [];
      }),
    );
  }

  /** Whoever has been at the top of the view and is still there hasn't moved, unless the list begins or ends there. */
  private findMoved(before: Map<string, number>): string | undefined {
    const { scrollTop, scrollHeight, clientHeight } = this.scroller;
    if (scrollTop < 2 || scrollTop + clientHeight > scrollHeight - 2) return undefined;
    // Names of all rows, not just those in view: whoever was pushed out of view must still be
    // found and reported.
    const names = new Set(this.calendar.getRows().map((row) => row.getTitle()));
    const [name, top] = [...before].find(([each]) => names.has(each)) ?? [];
    if (!name) return undefined;
    const now = this.look().get(name);
    // Someone no longer in view has no position, which becomes NaN, fails the comparison and so
    // counts as moved. From 120 to 121 is still tolerated, to 122 isn't.
    return Math.abs((now ?? Number.NaN) - Number(top)) < 2 ? undefined : `${name} has moved from ${top} to ${now}`;
  }

  private carryOut(step: Step): string | undefined {
    const { people, scroller } = this;
    switch (step.do) {
      case "comes":
        people.splice(step.place, 0, this.createPerson(step.appointments));
        this.story.push(`P${this.count} comes to place ${step.place}, with ${step.appointments} appointments`);
        this.model.refresh(true);
        return undefined;
      case "goes":
        this.story.push(`the person at place ${step.place} goes`);
        // Past the end of the list, splice removes nobody: with 29 people left, that is so for
        // place 29.
        people.splice(step.place, 1);
        this.model.refresh(true);
        return undefined;
      case "scrolls":
        this.story.push(`the calendar is scrolled by ${step.by}`);
        scroller.scrollTop += step.by;
        return undefined;
      case "clicks": {
        const { left, top, width } = scroller.getBoundingClientRect();
        // Looks at three points on the same height; in a view 1000 pixels wide, at 100, 300 and
        // 500. The first appointment found there is taken, and without one the step does nothing.
        const nodes = [0.1, 0.3, 0.5].flatMap((share) =>
          document.elementsFromPoint(left + share * width, top + step.y),
        );
        const node = nodes.find((each) => each.matches(".vekUiCalendarApp"));
        const seen = node?.textContent?.match(/P\d+/)?.[0];
        if (!node || !seen) return undefined;
        // Forgets the last click, which could otherwise pass for this one if no event came. The
        // handler has to run before user.click returns.
        this.clicked = undefined;
        user.click(node);
        this.story.push(`the appointment of ${seen} is clicked`);
        return this.clicked === seen ? undefined : `the app hears of ${this.clicked}`;
      }
    }
  }

  /**
   * The container takes the calendar along. The template, the UI area, the host element and the
   * model belong to neither and go one by one.
   */
  private end(): void {
    this.container.destroy();
    this.template.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    this.model.destroy();
  }
}
