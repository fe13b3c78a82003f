import type Control from "vek/ui/core/Control";

export interface Visit {
  page: Control;
  /** The transition that led here; the way back plays it in reverse. */
  transition?: string;
  /** Where the focus was when the page was left. */
  focusedId?: string;
}

/** The pages through which the user has come, the present one last. */
export default class PageHistory {
  private visits: Visit[] = [];

  /** @param getInitialPage Gives the page that counts as the present one while there is no history. */
  constructor(private readonly getInitialPage: () => Control | undefined) {}

  get pages(): Control[] {
    if (this.visits.length > 0) return this.visits.map(({ page }) => page);
    const initial = this.getInitialPage();
    return initial ? [initial] : [];
  }

  /** Makes the initial page the first visit, if there is none. @returns The present visit. */
  begin(): Visit | undefined {
    if (this.visits.length === 0) this.visits = this.pages.map((page) => ({ page }));
    return this.visits.at(-1);
  }

  clear(): void {
    this.visits = [];
  }

  push(visit: Visit): void {
    this.visits.push(visit);
  }

  insertPrevious(page: Control, transition: string): void {
    const present = this.begin();
    if (!present) return;
    present.transition ??= transition;
    this.visits.splice(-1, 0, { page, transition });
  }

  /** Drops all visits after the one with the index. */
  returnTo(index: number): Visit {
    this.visits.length = index + 1;
    return this.visits[index];
  }

  /** Forgets the visits of pages that have gone. */
  keepOnly(pages: Control[]): void {
    const left = this.visits.filter(({ page }) => pages.includes(page));
    this.visits = left.filter(({ page }, index) => page !== left[index - 1]?.page);
  }
}
