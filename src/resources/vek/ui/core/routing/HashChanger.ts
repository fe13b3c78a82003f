import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import log from "vek.util.log";
import addressHash from "./addressHash";
import type History from "./History";

let shared: HashChanger | undefined;

interface HashChanger extends Declared<typeof HashChanger> {
  _fnListener?: (newHash: string, oldHash?: string) => void;
}

/** The framework's one way to the hash of the page's address. A shell may put its own subclass in its place. */
const HashChanger = Object.assign(
  defineClass("vek.ui.core.routing.HashChanger").extends(
    EventProvider,
    {},
    {
      /** Starts reporting, with the present hash first. False when it was started before. */
      init(): boolean {
        if (this._fnListener) {
          log.info("this HashChanger instance has already been initialized.");
          return false;
        }
        this._fnListener = (newHash, oldHash) => this.fireHashChanged(newHash, oldHash);
        addressHash.watch(this._fnListener);
        this.fireHashChanged(addressHash.get());
        return true;
      },

      fireHashChanged(newHash: string, oldHash?: string): void {
        this.fireEvent("hashChanged", { newHash, oldHash });
      },

      /** Adds an entry to the browser's history. */
      setHash(hash: string): void {
        addressHash.set(hash, () => this.fireEvent("hashSet", { sHash: hash }));
      },

      replaceHash(hash: string): void {
        addressHash.replace(hash, () => this.fireEvent("hashReplaced", { sHash: hash }));
      },

      getHash(): string {
        return addressHash.get();
      },

      destroy(): void {
        if (this._fnListener) addressHash.unwatch(this._fnListener);
        EventProvider.prototype.destroy.call(this);
      },
    },
  ),
  {
    getInstance(): HashChanger {
      shared ??= new HashChanger();
      return shared;
    },

    /** The new changer takes over the old one's listeners. */
    replaceHashChanger(changer?: HashChanger): void {
      if (shared && changer && changer !== shared) {
        const history = (
          vek.util.getObject("vek.ui.core.routing.History") as typeof History | undefined
        )?.getInstance();
        history?._unRegisterHashChanger();
        for (const [id, listeners = []] of Object.entries(shared.mEventRegistry)) {
          changer._setListeners(id, [...listeners, ...(changer.mEventRegistry[id] ?? [])]);
        }
        shared.destroy();
        history?._setHashChanger(changer);
      }
      shared = changer;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.routing.HashChanger": HashChanger;
  }
}

export default HashChanger;
