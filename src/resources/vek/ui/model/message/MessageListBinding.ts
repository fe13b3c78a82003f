import defineClass, { type Declared } from "vek/ui/base/defineClass";
import script from "vek.util.script";
import ChangeReason from "../ChangeReason";
import ClientListBinding from "../ClientListBinding";
import type ClientModel from "../ClientModel";
import type Context from "../Context";
import type { Contexts } from "../ListBinding";
import type { Value } from "../types";

interface MessageListBinding extends Declared<typeof MessageListBinding> {
  /** Copies of the messages handed out last, by their paths. */
  oLastContextData: Record<string, Value>;
}

/** Binds a list of messages. They refer to their processors, so they are compared as objects, not as JSON texts. */
const MessageListBinding = defineClass("vek.ui.model.message.MessageListBinding").extends(
  ClientListBinding,
  {},
  {
    _trackChanges(contexts: Contexts, start: number, length: number): Contexts {
      if (this.aLastContexts && start < (this.iLastEndIndex as number)) {
        const before = this.aLastContexts.map((context) => this.oLastContextData[context.getPath()]);
        contexts.diff = script.arrayDiff(before, contexts.map(objectOf));
      }
      this.iLastEndIndex = start + length;
      this.aLastContexts = [...contexts];
      this.oLastContextData = Object.fromEntries(contexts.map((at) => [at.getPath(), copy(objectOf(at))]));
      return contexts;
    },

    _copyList(source: Value): Value {
      if (!Array.isArray(source)) return [];
      return this.bUseExtendedChangeDetection ? source.map(copy) : source.slice();
    },

    checkUpdate(force?: boolean): void {
      if (this._isPaused()) return;
      const list = (this.oModel as ClientModel)._getObject(this.sPath, this.oContext);
      const differs = !script.equal(this.oList, Array.isArray(list) ? list : []);
      if (differs || force) this.update();
      const changed = this.bUseExtendedChangeDetection ? shownMessagesChanged(this) : differs;
      if (changed || force) this._fireChange({ reason: ChangeReason.Change });
    },

    // Any member of a message may make it another one.
    _getWatched: undefined as Value,
  },
);

const objectOf = (context: Context): Value => context.getObject();

/** Copies a message with its lists and records, but not the objects that it refers to. */
function copy(message: Value): Value {
  if (typeof message !== "object" || !message) return message;
  return Object.assign(Object.create(Object.getPrototypeOf(message)), script.deepCopy({ ...message }));
}

function shownMessagesChanged(binding: MessageListBinding): boolean {
  const { aLastContexts: before, oLastContextData: recorded } = binding;
  const now = binding.getCurrentContexts();
  return (
    now.length !== before?.length ||
    now.some((context, i) => !script.equal(recorded[before[i].getPath()], objectOf(context)))
  );
}

declare global {
  interface VekTypes {
    "vek.ui.model.message.MessageListBinding": MessageListBinding;
  }
}

export default MessageListBinding;
