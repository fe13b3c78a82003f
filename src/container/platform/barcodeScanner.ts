import { webRoot } from "../addresses";
import { curtain, curtainEvents } from "../curtain";
import { dialogs } from "../dialogs";
import { labels } from "../labels";
import { button, element, showLayer } from "../ui/element";

export interface ScanResult {
  text: string;
  format: string;
  cancelled: boolean;
}

const LOOK_INTERVAL = 150;
const CANCELLED: ScanResult = { text: "", format: "", cancelled: true };

/** Settles when the scanner on show has gone. */
let running: Promise<unknown> | undefined;

export const barcodeScanner = {
  /** Shows the camera's picture until a code is in it or the user cancels. */
  scan(success: (result: ScanResult) => void, failure?: (message: string) => void): void {
    // Who presses twice means one code.
    const outcome = running?.then(() => CANCELLED) ?? scan();
    running ??= Promise.allSettled([outcome]).then(() => {
      running = undefined;
    });
    outcome.then(success, ({ message }) => failure?.(message));
  },
};

async function scan(): Promise<ScanResult> {
  const { default: reader }: typeof import("./barcodeReader") = await import(`${webRoot}container/barcodeReader.js`);
  const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: "environment" } }).catch((error) => {
    // As a device's scanner does; its callers only log the failure.
    dialogs.alert("", null, labels.noCamera, labels.ok);
    throw error;
  });
  const video = element("video", { srcObject: stream, muted: true, playsInline: true });
  const dialog = element("dialog", { className: "vekNativeScanner", ariaLabel: "Scan a code" }, video);
  dialog.append(button("Cancel", () => dialog.close()));
  // Behind the unlock screen nobody sees what the camera does.
  const endUnseen = () => curtain.isDrawn && dialog.close();
  curtainEvents.addEventListener("move", endUnseen);
  try {
    showLayer(dialog);
    dialog.showModal();
    endUnseen();
    // A camera may take its time, or never give a picture.
    await Promise.race([video.play(), new Promise((closed) => dialog.addEventListener("close", closed))]);
    while (dialog.open) {
      const [code] = await reader.detect(video);
      if (code) return { text: code.rawValue, format: code.format.toUpperCase(), cancelled: false };
      await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL));
    }
    return CANCELLED;
  } finally {
    curtainEvents.removeEventListener("move", endUnseen);
    dialog.remove();
    for (const track of stream.getTracks()) track.stop();
  }
}
