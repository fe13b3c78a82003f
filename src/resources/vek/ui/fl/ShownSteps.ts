import log from "vek.util.log";
import type Change from "./Change";

/** What a key user has done in one go. Its changes are applied together, or not at all. */
export interface Step {
  id: string;
  changes: Change[];
}

interface ShownStep extends Step {
  isSkipped?: boolean;
  takeBack(): void;
}

/** The steps that a view shows, or has had to skip, in the order in which they were applied. */
export default class ShownSteps {
  private steps: ShownStep[] = [];

  add(step: ShownStep): void {
    this.steps.push(step);
  }

  /** The step that the change belongs to. */
  find(change: Change): ShownStep | undefined {
    return this.steps.find(({ changes }) => changes.some((own) => own.getId() === change.getId()));
  }

  get skipped(): string[] {
    return this.steps.filter(({ isSkipped }) => isSkipped).map(({ id }) => id);
  }

  forget(ids: string[]): void {
    this.steps = this.steps.filter(({ id }) => !ids.includes(id));
  }

  /** How many steps stand in both from the start. */
  countCommon(wanted: Step[]): number {
    const end = this.steps.findIndex(({ id }, index) => id !== wanted[index]?.id);
    return end < 0 ? this.steps.length : end;
  }

  isLike(wanted: Step[]): boolean {
    return this.steps.length === wanted.length && this.countCommon(wanted) === wanted.length;
  }

  /** Steps build on each other, so the newest goes first. */
  keepOnly(count: number): void {
    for (const { id, takeBack } of this.steps.splice(count).reverse()) {
      try {
        takeBack();
      } catch (error) {
        log.error(`The step ${id} could not be taken back`, String(error));
      }
    }
  }
}
