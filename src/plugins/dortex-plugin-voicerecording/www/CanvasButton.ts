import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type { ControlEvent } from "vek.util.events";
import { SCREEN, type ScreenOptions, STATE } from "./states";

const SIZE = 137.5;
const CENTRE = SIZE / 2;
const RING_RADIUS = 63.75;
const DISC_RADIUS = 54.75;
const [GREY, RED, GREEN, BLUE] = ["#C4C4C4", "#CC1919", "#61A656", "#009DE0"];

/** Character, font size and where it stands. */
const GLYPHS = {
  pause: ["\ue14c", 66, 54, 97],
  play: ["\ue14b", 71, 48.75, 101.25],
  microphone: ["\ue0f2", 76, 42.5, 100],
} as const;

interface CanvasButton extends Declared<typeof CanvasButton> {
  _oShown?: { options: ScreenOptions; progress: number };
}

/** The round button with its ring of progress. Whoever holds it listens for clicks. */
const CanvasButton = defineClass("vek.voicerecording.CanvasButton").extends(
  Control,
  { associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } } },
  {
    renderer(output: RenderManager, button: Control) {
      const pixels = Math.floor(SIZE * devicePixelRatio);
      output
        .open("canvas", { root: button, width: pixels, height: pixels, tabindex: 0, aria: { role: "button" } })
        .close("canvas");
    },

    onAfterRendering() {
      this._draw();
      // A canvas does not wait for its font.
      document.fonts.load('1em "VEK-icons"', GLYPHS.play[0]).then(() => this._draw());
    },

    /** `progress` is the part of the ring that is filled, from 0 to 1. */
    show(options: ScreenOptions, progress: number): void {
      this._oShown = { options, progress };
      this._draw();
    },

    onvekselect(event: ControlEvent) {
      event.preventDefault();
      this.getDomRef()?.click();
    },

    _draw(): void {
      const canvas = this.getDomRef() as HTMLCanvasElement | null;
      const pen = canvas?.getContext("2d");
      if (!canvas || !pen || !this._oShown) return;
      const {
        options: { screen, state },
        progress,
      } = this._oShown;
      const isPlaying = screen === SCREEN.PLAY;
      const scale = canvas.width / Math.floor(SIZE);
      pen.setTransform(scale, 0, 0, scale, 0, 0);
      pen.clearRect(0, 0, SIZE, SIZE);
      Object.assign(pen, { lineWidth: 3, lineCap: "square" });
      drawArc(pen, RING_RADIUS, 1, GREY);
      if (state === STATE.RUN) {
        drawArc(pen, DISC_RADIUS, 1, isPlaying ? GREEN : RED);
        pen.fill();
        drawGlyph(pen, "pause", "white");
      } else if (isPlaying) {
        drawGlyph(pen, "play", GREEN);
      } else {
        drawGlyph(pen, "microphone", state === STATE.OVERFLOW ? GREY : BLUE);
      }
      if (progress) drawArc(pen, RING_RADIUS, progress, isPlaying ? GREEN : state === STATE.PAUSE ? BLUE : RED);
    },
  },
);

/** Clockwise from twelve o'clock. */
function drawArc(pen: CanvasRenderingContext2D, radius: number, fraction: number, colour: string): void {
  pen.strokeStyle = pen.fillStyle = colour;
  pen.beginPath();
  pen.arc(CENTRE, CENTRE, radius, -Math.PI / 2, (2 * Math.min(fraction, 1) - 0.5) * Math.PI);
  pen.stroke();
}

function drawGlyph(pen: CanvasRenderingContext2D, name: keyof typeof GLYPHS, colour: string): void {
  const [character, size, x, y] = GLYPHS[name];
  Object.assign(pen, { font: `${size}px "VEK-icons"`, fillStyle: colour, textAlign: "left" });
  pen.fillText(character, x, y);
}

declare global {
  interface VekTypes {
    "vek.voicerecording.CanvasButton": CanvasButton;
  }
}

export default CanvasButton;
