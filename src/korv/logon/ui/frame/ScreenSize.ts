import type Control from "vek/ui/core/Control";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import Device from "vek/ui/Device";
import { iab } from "../pageObject";
import calculateDisplayWidth from "./calculateDisplayWidth";

/** Fits a screen to the window. Sizes are patched in place, since a drawing would close the keyboard. */
export default class ScreenSize {
  /** Gets the screen box's width, at first and after each change. */
  onWidth?: (width: number) => void;

  constructor(
    private readonly view: Control,
    private readonly root: Control,
    private readonly box: Control,
    private readonly end: AbortSignal,
  ) {}

  /** @param fullHeight What to do about the height that the page has without a keyboard. */
  follow(fullHeight: "record" | "reuse"): void {
    if (innerWidth) this.fitWidth(innerWidth);
    if (fullHeight === "record") iab.heightWithoutKeyboard = null;
    this.view.addEventDelegate({
      onAfterRendering: () => {
        if (fullHeight === "reuse") this.growTo((!Device.os.ios && iab.heightWithoutKeyboard) || innerHeight);
        else if (this.growTo(innerHeight)) iab.heightWithoutKeyboard = innerHeight;
      },
    });
    const listener = ResizeHandler.register(this.root, ({ size, oldSize }) => {
      this.fitWidth(size.width);
      // The root also grows by a message, perhaps while a keyboard has shortened the window.
      if (oldSize.width > 0 && size.width !== oldSize.width) setSize(this.view, "height", "auto");
      this.growTo(innerHeight);
    });
    addEventListener("resize", () => this.growTo(innerHeight), { signal: this.end });
    this.end.addEventListener("abort", () => ResizeHandler.deregister(listener));
  }

  private fitWidth(available: number): void {
    const width = calculateDisplayWidth(available);
    setSize(this.box, "width", `${width}px`);
    this.onWidth?.(width);
  }

  private growTo(height: number): boolean {
    const isHigher = height > (this.view.getDomRef()?.offsetHeight ?? height);
    if (isHigher) setSize(this.view, "height", `${height}px`);
    return isHigher;
  }
}

export function setSize(control: Control, name: "width" | "height", value: string): void {
  control.setProperty(name, value, true).getDomRef()?.style.setProperty(name, value);
}
