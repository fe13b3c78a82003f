import log from "vek.util.log";
import script from "vek.util.script";

export interface Variant {
  key: string;
  name: string;
  content: object;
}

interface Stored {
  variants: Variant[];
  /** Empty for the standard variant. */
  defaultKey: string;
}

export interface Management {
  deleted?: string[];
  renamed?: { key: string; name: string }[];
  /** The key of the new default. */
  def?: string;
}

/** The variants of one control on this device. Each step reads anew, so that two tabs don't undo each other's work. */
export default class VariantStore {
  private readonly name: string;

  /** @param scope What tells these variants from all others: user, app, control. */
  constructor(scope: string[]) {
    this.name = `vek.ui.comp.variants.${JSON.stringify(scope)}`;
  }

  /** What can't be read counts as nothing. */
  read(): Stored {
    try {
      const stored = JSON.parse(localStorage.getItem(this.name) ?? '{"variants":[]}');
      const variants: Variant[] = stored.variants.filter(
        (one?: Variant) => typeof one?.key === "string" && typeof one.name === "string" && one.content,
      );
      return { variants, defaultKey: variants.find(({ key }) => key === stored.defaultKey)?.key ?? "" };
    } catch (error) {
      log.error(`The stored variants can't be read: ${error}`);
      return { variants: [], defaultKey: "" };
    }
  }

  find(key: string): Variant | undefined {
    return this.read().variants.find((variant) => variant.key === key);
  }

  /**
   * Replaces the variant of the key, or adds one. Throws if the device has no room.
   * @returns The key.
   */
  save(given: { key?: string | null; name?: string; content: object; isDefault?: boolean }): string {
    const stored = this.read();
    const former = stored.variants.find(({ key }) => key === given.key);
    const variant = {
      key: former?.key ?? script.uid(),
      name: given.name ?? former?.name ?? "",
      content: given.content,
    };
    if (former) Object.assign(former, variant);
    else stored.variants.push(variant);
    this.write({ ...stored, ...(given.isDefault && { defaultKey: variant.key }) });
    return variant.key;
  }

  manage({ deleted = [], renamed = [], def }: Management): void {
    const stored = this.read();
    const variants = stored.variants
      .filter(({ key }) => !deleted.includes(key))
      .map((variant) => ({ ...variant, ...renamed.find(({ key }) => key === variant.key) }));
    this.write({ variants, defaultKey: def ?? stored.defaultKey });
  }

  private write(stored: Stored): void {
    if (stored.variants.length) localStorage.setItem(this.name, JSON.stringify(stored));
    else localStorage.removeItem(this.name);
  }
}
