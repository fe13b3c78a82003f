// A script of its own, fetched at the first scan: the decoder is large and seldom needed.
import { BarcodeDetector, prepareZXingModule } from "barcode-detector/ponyfill";

prepareZXingModule({ overrides: { locateFile: (name: string) => new URL(name, import.meta.url).href } });

export default new BarcodeDetector();
