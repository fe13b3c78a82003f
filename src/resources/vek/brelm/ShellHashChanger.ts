/*
 * Keeps an app's routing apart from the launchpad's within the one hash of the address. Reading
 * strips the shell's part, and writing puts the part that stands in the address at that moment
 * back in front. A change is split the same way before it is passed on.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import addressHash from "vek/ui/core/routing/addressHash";
import HashChanger from "vek/ui/core/routing/HashChanger";
import shellHash from "./shellHash";

interface ShellHashChanger extends Declared<typeof ShellHashChanger> {}

/** Shows an app only its own part of the hash. The event "shellHashChanged" tells of the rest, and comes first. */
const ShellHashChanger = defineClass("vek.brelm.ShellHashChanger").extends(
  HashChanger,
  {},
  {
    getHash(): string {
      return shellHash.split(addressHash.get()).appPart;
    },

    setHash(hash: string): void {
      addressHash.set(withShellPart(hash), () => this.fireEvent("hashSet", { sHash: hash }));
    },

    replaceHash(hash: string): void {
      addressHash.replace(withShellPart(hash), () => this.fireEvent("hashReplaced", { sHash: hash }));
    },

    fireHashChanged(newHash: string, oldHash?: string): void {
      const now = shellHash.split(newHash);
      const before = oldHash === undefined ? undefined : shellHash.split(oldHash);
      // Without an old hash `before` is undefined, so this event fires even for an empty shell
      // part. From "A-show&/x" to "A-show&/y" both shell parts are "A-show", and only the app's
      // "y" and "x" are passed on.
      if (now.shellPart !== before?.shellPart) this.fireEvent("shellHashChanged", { newShellHash: now.shellPart });
      HashChanger.prototype.fireHashChanged.call(this, now.appPart, before?.appPart);
    },
  },
);

const withShellPart = (appPart: string) => shellHash.join(shellHash.split(addressHash.get()).shellPart, appPart);

declare global {
  interface VekTypes {
    "vek.brelm.ShellHashChanger": ShellHashChanger;
  }
}

export default ShellHashChanger;
