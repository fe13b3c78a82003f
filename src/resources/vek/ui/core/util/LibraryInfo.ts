import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import log from "vek.util.log";

export interface ThirdPartyInfo {
  libs: { displayName: string; homepage: string; license: { url: string; type: string; file: string } }[];
}

interface LibraryInfo extends Declared<typeof LibraryInfo> {}

/** Tells what the build has noted about a library. */
const LibraryInfo = defineClass("vek.ui.core.util.LibraryInfo").extends(
  BaseObject,
  { library: "vek.ui.core" },
  {
    /** The open-source software that a library carries; the list is empty where the library has no such notes. */
    _getThirdPartyInfo(library: string, callback: (info: ThirdPartyInfo) => void): void {
      const read = async (): Promise<ThirdPartyInfo> => {
        const info = await vek.util.loadResource<ThirdPartyInfo>(
          vek.util.getResourceName(library, "/thirdparty.json"),
          { async: true },
        );
        for (const { license } of info.libs) license.file = vek.util.getResourcePath(license.file);
        return info;
      };
      read()
        .catch((error) => {
          log.warning(`No open-source information for ${library}`, error);
          return { libs: [] };
        })
        .then(callback);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.util.LibraryInfo": LibraryInfo;
  }
}

export default LibraryInfo;
