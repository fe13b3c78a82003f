import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Link from "../Link";

interface FileLink extends Declared<typeof FileLink> {}

/** The name of a file. Where it is too long, it is cut in its middle: the photos of a phone differ in their ends. */
const FileLink = defineClass("vek.m.upload.FileLink").extends(Link, { library: "vek.m" }, {});

declare global {
  interface VekTypes {
    "vek.m.upload.FileLink": FileLink;
  }
}

export default FileLink;
