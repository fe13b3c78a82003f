import type ManagedObject from "vek/ui/base/ManagedObject";
import type ClientModel from "vek/ui/model/ClientModel";
import type Context from "vek/ui/model/Context";
import type { ShownValue } from "vek/ui/model/Filter";
import type { Value } from "vek/ui/model/types";

type Part = { path?: string; model?: string };
type Chooser = ManagedObject & { getSelectedItem?(): { getText(): string } | null };

/** What stands behind a number or an entry: "1,200 EUR" is one text to people. */
const UNITS = ["unit", "description"];

/** One of a control's texts. */
interface Reader {
  read(): unknown;
  /** The members of the entry that it is made of. */
  paths: string[];
  /** The texts of choices come from elsewhere. */
  isChoice: boolean;
}

/** What rows show for the value at a path, also for the entries that have no row at present. */
export default class ShownText implements ShownValue {
  paths?: readonly string[];
  /** Takes one entry after the other. */
  private sample?: ManagedObject;
  private readers: Reader[] = [];
  /** Where one value decides: many entries have the same, such as a state or a day. */
  private decisive?: string;
  private readonly texts = new Map<Value, string>();
  private changes?: number;

  /**
   * @param owner Hands its models to the rows.
   * @param getTemplate That of a row, or of a cell.
   * @param modelName The entries' model.
   */
  constructor(
    private readonly owner: ManagedObject,
    private readonly getTemplate: () => ManagedObject | null | undefined,
    private readonly modelName: string | undefined,
    private readonly path: string,
  ) {}

  readonly of = (context: Context): string => {
    const { _iChanges: changes } = context.getModel() as ClientModel;
    // After any change the same value may read otherwise, and the sample may not have heard of it yet.
    if (changes !== this.changes) this.startAnew();
    this.changes = changes;
    if (this.decisive === undefined) return this.read(context);
    const value = context.getProperty(this.decisive);
    const text = this.texts.get(value) ?? this.read(context);
    this.texts.set(value, text);
    return text;
  };

  destroy(): void {
    this.sample?.destroy();
  }

  private startAnew(): void {
    this.destroy();
    this.texts.clear();
    this.sample = this.getTemplate()?.clone();
    this.sample?._inherit(this.owner._getPropertiesToPropagate(), true);
    const controls: Chooser[] = this.sample ? [this.sample, ...this.sample.findAggregatedObjects(true)] : [];
    this.readers = controls.flatMap((control) => this.readersIn(control));
    const paths = [...new Set(this.readers.flatMap((reader) => reader.paths))];
    this.decisive = paths.length === 1 ? paths[0] : undefined;
    this.paths = this.readers.some(({ isChoice }) => isChoice) ? undefined : paths;
  }

  /** Colours and icons come from the value as well, but nobody reads them. */
  private readersIn(control: Chooser): Reader[] {
    const isOfEntry = ({ model }: Part) => (model || undefined) === (this.modelName || undefined);
    const pathsOf = (name: string) =>
      (control.mBindingInfos[name]?.parts ?? []).filter(isOfEntry).map((part) => part.path ?? "");
    const typeOf = (name: string) => control.getMetadata().getProperty(name)?.type;
    const units = UNITS.filter(typeOf);
    return Object.keys(control.mBindingInfos).flatMap((name) => {
      const isChoice = name === "selectedKey";
      if (!pathsOf(name).includes(this.path) || !(isChoice || typeOf(name) === "string")) return [];
      const names = [name, ...units];
      const read = () =>
        isChoice ? control.getSelectedItem?.()?.getText() : names.map((each) => control.getProperty(each)).join(" ");
      return { read, paths: names.flatMap(pathsOf), isChoice };
    });
  }

  private read(context: Context): string {
    if (!this.readers.length) return "";
    this.sample?.setBindingContext(context, this.modelName);
    return this.readers.map(({ read }) => read() ?? "").join(" ");
  }
}
