import PersonalizableInfo from "vek/ui/comp/smartvariants/PersonalizableInfo";
import SmartVariantManagement from "vek/ui/comp/smartvariants/SmartVariantManagement";
import type Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import PersistencyControl from "../PersistencyControl";
import type { StoredArrangement } from "./arrangements";

/** Keeps the user's one arrangement of the page as a personal variant. */
export default class VariantStore {
  readonly management: SmartVariantManagement;
  /** Null without a variant that can be read. */
  readonly loaded: Promise<StoredArrangement | null>;
  private readonly control: PersistencyControl;
  private readonly lifetime: Lifetime;
  private isLoading = true;

  constructor(fetchArrangement: () => StoredArrangement | undefined, lifetime: Lifetime) {
    this.lifetime = lifetime;
    this.control = lifetime.own(new PersistencyControl({ persistencyKey: "ovpVariant" }));
    // At its start the management asks for the standard variant, which is the manifest.
    this.control.fetchVariant = () => (this.isLoading ? {} : fetchArrangement());
    // The page has taken up the others' changes itself.
    this.control.mergeVariant = (_former, own) => own;
    const info = new PersonalizableInfo({ type: "OVPVariant", keyName: "persistencyKey", control: this.control });
    this.management = lifetime.own(new SmartVariantManagement({ personalizableControls: info }));
    this.loaded = new Promise((resolve) => {
      this.management.attachInitialise((event) => {
        this.isLoading = false;
        resolve(this.read(event.getParameter("variantKeys")?.[0]));
      });
      this.management.initialise();
    });
  }

  /** @param takeUp Gets what is stored now, which another window may have changed, before the page's own state follows. */
  save(takeUp: (stored: StoredArrangement | null) => void): void {
    this.withKey((key) => {
      takeUp(this.read(key));
      this.management.fireSave({
        name: "Personalisation",
        global: false,
        overwrite: !!key,
        key: key ?? null,
        def: true,
      });
    });
  }

  delete(): void {
    this.withKey((key) => key && this.management.fireManage({ deleted: [key] }));
  }

  private withKey(use: (key: string | undefined) => unknown): void {
    this.management.getVariantsInfo((variants) => this.lifetime.hasEnded || use(variants[0]?.key));
  }

  private read(key: string | undefined): StoredArrangement | null {
    try {
      return (key && (this.management.getVariantContent(this.control, key) as StoredArrangement)) || null;
    } catch (error) {
      log.error(`The stored arrangement of the cards cannot be read: ${error}`);
      return null;
    }
  }
}
