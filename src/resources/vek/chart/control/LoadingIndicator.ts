import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type Lifetime from "vek/ui/util/Lifetime";
import getVizText from "vek/viz/getText";
import getText from "../getText";

const DELAY = 200;

/** A veil over the plot while the next records are on their way, or have failed to come. The user can go on scrolling through it. */
export default class LoadingIndicator {
  /** Empty while it is hidden. */
  private text = "";

  constructor(
    private readonly chart: Control,
    private readonly lifetime: Lifetime,
    private readonly getType: () => string,
  ) {}

  render(output: RenderManager): void {
    const veil = { position: "absolute", opacity: "0.85", "pointer-events": "none" };
    output.open("div", {
      id: `${this.chart.getId()}-loading`,
      role: "status",
      style: { ...veil, display: this.text ? "block" : "none", "background-color": "var(--vekUiExtraLightBG)" },
    });
    const style = {
      position: "absolute",
      "inset-inline": "0",
      translate: "0 -50%",
      "text-align": "center",
      "font-weight": "var(--vekUiChartTitleFontWeight)",
      "font-size": "var(--vekUiChartMainTitleFontSize)",
      color: "var(--vekUiChartMainTitleFontColor)",
    };
    output.element("div", { class: "loading-text", style }, this.text || getText("LOADING")).close("div");
  }

  /** Records that come quickly are not announced. */
  showSoon(): void {
    const show = () => this.show(getText("LOADING"));
    if (this.text) show();
    else if (!this.lifetime.isPending("loading")) this.lifetime.start("loading", DELAY, show);
  }

  showFailure(): void {
    this.lifetime.cancel("loading");
    this.show(getVizText("READ_FAILED"));
  }

  hide(): void {
    this.lifetime.cancel("loading");
    if (this.text) this.show("");
  }

  /** Lays it on the plot and its outline, or on the whole chart while there is none. */
  place(): void {
    const [root, node] = [this.chart.getDomRef(), this.chart.getDomRef("loading")];
    if (!root || !node || !this.text) return;
    const outer = root.getBoundingClientRect();
    const plot = root.querySelector(".v-plot-bound")?.getBoundingClientRect();
    const round = /^bar$|horizontal/.test(this.getType()) ? Math.ceil : Math.floor;
    const box = plot
      ? {
          top: plot.top - outer.top - 1,
          left: plot.left - outer.left,
          width: plot.width + 1,
          height: round(plot.height + 1),
        }
      : { top: 0, left: 0, width: outer.width, height: outer.height };
    for (const [name, pixels] of Object.entries(box)) node.style.setProperty(name, `${pixels}px`);
    (node.firstElementChild as HTMLElement).style.top = `${box.height / 2}px`;
  }

  private show(text: string): void {
    const node = this.chart.getDomRef("loading");
    this.text = text;
    node?.style.setProperty("display", text ? "block" : "none");
    if (text) node?.firstElementChild?.replaceChildren(text);
    this.place();
  }
}
