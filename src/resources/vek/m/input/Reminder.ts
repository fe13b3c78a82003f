import heldValues from "vek/ui/base/heldValues";
import Message from "vek/ui/core/message/Message";
import type Model from "vek/ui/model/Model";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type SimpleType from "vek/ui/model/SimpleType";
import type { MaybeContext } from "vek/ui/model/types";
import script from "vek.util.script";

/** Where a record has one of the values that an entry is made of. */
export interface ValuePlace {
  model: Model;
  path: string;
  context: MaybeContext;
  type?: SimpleType | null;
  internalType?: string;
}

/** A refused entry, as far as users must be told of it. */
interface Reminded {
  parts: ValuePlace[];
  /** Why it was refused. */
  reasons: Message[];
  /** What users know the record by. */
  recordName: string;
  /** Nobody knows yet what the record holds instead. */
  isValueUnread: boolean;
}

/** Speaks for an entry while no field shows it: the message model tells of it, and its record is watched for another value. */
export default class Reminder {
  /** They tell what the record holds instead. */
  readonly watches: PropertyBinding[];
  private readonly messages: Message[];

  constructor(
    private readonly entry: Reminded,
    onOtherValue: () => void,
  ) {
    const { parts, reasons, recordName } = entry;
    this.watches = parts.map(({ model, path, context, type, internalType = "string" }) => {
      const watch = model.bindProperty(path, context);
      watch.setType(type, internalType);
      // Before that, one of OData V4 knows no value, and would take the first for another.
      watch.initialize();
      const value = heldValues.shownBy(watch);
      watch.attachChange(() => {
        if (!entry.isValueUnread && !script.equal(value, heldValues.shownBy(watch))) onOtherValue();
      });
      return watch;
    });
    const nameRecord = (message?: string) => (recordName ? `${recordName}: ${message}` : message);
    // Nobody could put the entry right in a record that is gone.
    this.messages = (this.isGone ? [] : reasons).map(
      ({ type, message }) => new Message({ type, message: nameRecord(message), validation: true }),
    );
    vek.ui.getCore().getMessageManager().addMessages(this.messages);
  }

  /** Whether the record has been deleted. */
  get isGone(): boolean {
    const { parts, isValueUnread } = this.entry;
    return !isValueUnread && parts.every(({ context }) => context && heldValues.isNothing(context.getObject()));
  }

  end(): void {
    for (const watch of this.watches) watch.destroy();
    vek.ui.getCore().getMessageManager().removeMessages(this.messages);
  }
}
