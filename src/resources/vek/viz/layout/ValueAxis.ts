import d3Scale from "vek/ui/thirdparty/d3-scale";
import type { Measure, Model } from "../model/types";
import type { FeedOptions, FormatString } from "../vizProperties";
import labels from "./labels";
import shapes from "./shapes";
import type { Box, Figure, Label, Sheet } from "./types";

/** An axis of numbers: its texts and title, and once it is placed, its scale and grid. */
export default class ValueAxis {
  readonly title: string;
  /** Of its widest text. */
  readonly width: number;
  readonly scale = d3Scale.scaleLinear();
  private readonly texts: string[];

  constructor(
    private readonly ticks: number[],
    measures: Measure[],
    { visible, title, label }: FeedOptions,
    private readonly sheet: Sheet,
    stacking?: Model["type"]["stacking"],
  ) {
    const { wording } = sheet;
    const write = (tick: number, format: FormatString) => wording.number(tick, "axis", format, measures[0]);
    // A format with too few digits would put "2K" at 1500, and again at the next step.
    const steps = [...ticks, ticks[ticks.length - 1] + ticks[1] - ticks[0]];
    const isExact = new Set(steps.map((tick) => write(tick, label.formatString))).size === steps.length;
    const textOf = (tick: number) =>
      stacking === "share" ? wording.percent(tick) : write(tick, isExact ? label.formatString : null);
    this.texts = visible && label.visible ? ticks.map(textOf) : [];
    this.width = labels.widest(this.texts, sheet.measure);
    this.title = visible && title.visible ? (title.text ?? measures.map(({ name }) => name).join(", ")) : "";
    this.scale.domain([ticks[0], ticks[ticks.length - 1]]);
  }

  /** The room that its texts take beside the plot. */
  get margin(): number {
    return this.width && this.width + 8;
  }

  placeUpright({ y, height }: Box): void {
    this.scale.range([y + height, y]);
  }

  placeLevel({ x, width }: Box): void {
    this.scale.range([x, x + width]);
  }

  /** The grid lines, and the base line: at zero, or else at the start. */
  lines(draw: (at: number) => string): [grid: Figure, base: Figure] {
    const base = this.ticks.includes(0) ? 0 : this.ticks[0];
    const grid = this.ticks.flatMap((tick) => (tick === base ? [] : draw(this.scale(tick))));
    return [
      { d: grid.join(""), className: "vekVizGrid" },
      { d: draw(this.scale(base)), className: "vekVizAxis" },
    ];
  }

  linesAcross({ x, width }: Box): [grid: Figure, base: Figure] {
    return this.lines((y) => shapes.across(y, x, x + width));
  }

  /** A flat plot has room for only some of them. */
  uprightLabels(x: number): Label[] {
    const pitch = Math.abs(this.scale(this.ticks[1]) - this.scale(this.ticks[0]));
    const step = pitch < labels.LINE_HEIGHT ? Math.ceil(labels.LINE_HEIGHT / pitch) : 1;
    const zero = Math.max(0, this.ticks.indexOf(0));
    return this.texts.flatMap((text, index) =>
      (index - zero) % step ? [] : { x, y: this.scale(this.ticks[index]), text, anchor: "end" },
    );
  }

  /** The outer texts move in where they would leave the sheet. */
  levelLabels(y: number): Label[] {
    const { measure, width } = this.sheet;
    const step = labels.thinning(this.scale(this.ticks[1]) - this.scale(this.ticks[0]), this.width);
    const zero = Math.max(0, this.ticks.indexOf(0));
    return this.texts.flatMap((text, index) => {
      const half = measure(text) / 2;
      const x = Math.max(half, Math.min(this.scale(this.ticks[index]), width - half));
      return (index - zero) % step ? [] : { x, y, text, anchor: "middle" };
    });
  }

  titleLabels(side: "start" | "end", y: number, room: number): Label[] {
    const text = labels.cut(this.title, room, this.sheet.measure);
    return text ? [{ x: side === "start" ? 0 : this.sheet.width, y, text, anchor: side }] : [];
  }
}
