import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Button from "./Button";
import getText from "./helpers/getText";

interface PagingButton extends Declared<typeof PagingButton> {}

/** Two buttons that step through a number of things. */
const PagingButton = defineClass("vek.m.PagingButton").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      count: { type: "int", defaultValue: 1 },
      /** Counted from 1. */
      position: { type: "int", defaultValue: 1 },
    },
    aggregations: {
      _previousButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _nextButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
    events: { positionChange: { parameters: { oldPosition: { type: "int" }, newPosition: { type: "int" } } } },
  },
  {
    init() {
      for (const [name, arrow, step] of [
        ["previous", "up", -1],
        ["next", "down", 1],
      ] as const) {
        const settings = {
          icon: `vek-icon://slim-arrow-${arrow}`,
          type: "Transparent",
          press: () => this._step(step),
        } as const;
        this.setAggregation(`_${name}Button`, new Button(`${this.getId()}-${name}Button`, settings), true);
      }
    },

    _getPreviousButton(): Button {
      return this.getAggregation<Button>("_previousButton");
    },

    _getNextButton(): Button {
      return this.getAggregation<Button>("_nextButton");
    },

    onBeforeRendering() {
      this._getPreviousButton()
        .setTooltip(getText("PAGINGBUTTON_PREVIOUS"))
        .setEnabled(this.getPosition() > 1);
      this._getNextButton()
        .setTooltip(getText("PAGINGBUTTON_NEXT"))
        .setEnabled(this.getPosition() < this.getCount());
    },

    _step(step: number): void {
      const oldPosition = this.getPosition();
      const newPosition = Math.max(Math.min(oldPosition + step, this.getCount()), 1);
      if (newPosition === oldPosition) return;
      this.setPosition(newPosition);
      if (newPosition === 1 || newPosition === this.getCount()) {
        // The pressed button is disabled now, and the other one may have been until now.
        this.rerender();
        (step > 0 ? this._getPreviousButton() : this._getNextButton()).focus();
      }
      this.firePositionChange({ oldPosition, newPosition });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.PagingButton": PagingButton;
  }
}

export default PagingButton;
