import type ScrollState from "../model/ScrollState";
import type Selection from "../model/Selection";
import type { SelectionChange } from "../model/Selection";
import type { Point } from "../model/types";
import type Picture from "./Picture";

export interface Listener {
  selectionChanged(change: SelectionChange): void;
  scrolled(position: number): void;
}

type Way = "legendSelection" | "axisLabelSelection" | "plotLassoSelection" | "plotStdSelection";

/** What the user can have a chart do, by pointer or keys, as far as its viz properties allow. */
export default class Actions {
  constructor(
    private readonly picture: Picture,
    readonly selection: Selection,
    readonly scroll: ScrollState,
    private readonly listener: Listener,
  ) {}

  get isInteractive(): boolean {
    return this.picture.model?.options.interaction.noninteractiveMode === false;
  }

  get mode(): string {
    return this.picture.model?.options.interaction.selectability.mode.toUpperCase() ?? "NONE";
  }

  /** A single selection takes no group, unless groups are what it selects. */
  allows(way: Way): boolean {
    const selectability = this.picture.model?.options.interaction.selectability;
    if (!selectability?.[way] || !this.isInteractive || this.mode === "NONE") return false;
    const ownGroup = { CATEGORY: "axisLabelSelection", SERIES: "legendSelection" }[this.behavior];
    return (
      way === "plotStdSelection" ||
      way === ownGroup ||
      (this.mode !== "SINGLE" && (!ownGroup || way === "plotLassoSelection"))
    );
  }

  pick(point: Point): void {
    this.pickGroup(this.widen([point]));
  }

  pickGroup(points: Point[]): void {
    if (points.length) this.listener.selectionChanged(this.selection.pick(points, this.mode));
  }

  enclose(points: Point[]): void {
    const all = this.widen(points);
    this.listener.selectionChanged(this.mode === "EXCLUSIVE" ? this.selection.replace(all) : this.selection.add(all));
  }

  clear(): void {
    if (!this.selection.isEmpty) this.listener.selectionChanged(this.selection.replace([]));
  }

  scrollTo(travel: number): boolean {
    return this.move(() => this.scroll.moveTo(travel));
  }

  /** @returns Whether there was room to move. */
  scrollBy(bands: number): boolean {
    return this.move(() => this.scroll.moveBy(bands));
  }

  reveal(point: Point): void {
    const band = this.picture.scene?.scroll?.bandOf(point);
    if (band !== undefined) this.move(() => this.scroll.reveal(band));
  }

  private get behavior(): string {
    return this.picture.model?.options.interaction.selectability.behavior.toUpperCase() ?? "";
  }

  private widen(points: Point[]): Point[] {
    if (this.behavior !== "CATEGORY" && this.behavior !== "SERIES") return points;
    const groups = new Set(points.map(({ category, series }) => (this.behavior === "SERIES" ? series : category)));
    return [...groups].flatMap((group) => group.points);
  }

  private move(change: () => void): boolean {
    const { travel } = this.scroll;
    change();
    if (this.scroll.travel === travel) return false;
    this.listener.scrolled(this.scroll.position);
    return true;
  }
}
