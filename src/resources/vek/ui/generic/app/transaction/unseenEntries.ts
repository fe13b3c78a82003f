import MessageToast from "vek/m/MessageToast";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Lifetime from "vek/ui/util/Lifetime";
import getText from "../getText";
import MessageUtil from "../util/MessageUtil";
import changes from "./changes";
import pageCover from "./pageCover";
import Scope from "./Scope";

interface Save {
  /** When it was asked for, by `performance.now()`. */
  pressedAt: number;
  /** Of the entities that it is for; nothing for one that takes all edits. */
  keys?: readonly string[];
  /** Nobody has pressed for it. */
  isQuiet?: boolean;
  /** Called before the user is told, for who covers the page. */
  onRefused?(): void;
}

/**
 * Entries that would replace what their user can't have seen, since their record came after them. What is done with a
 * document must not go without them, so the first save that needs them doesn't begin.
 */
const unseenEntries = {
  /** @returns Nothing if there are none; else a promise, which fails, once the user has been told, if there are some after all. */
  check(model: ODataModel, save: Save): Promise<void> | undefined {
    const reading = model._oHelpers.changes.whenRead();
    if (!reading) {
      const reason = findReason(model, save);
      return reason === undefined ? undefined : refuse(reason, save);
    }
    const cover = new Lifetime();
    if (!save.isQuiet) pageCover.hold(cover);
    return reading.then(() => {
      cover.end();
      const reason = findReason(model, save);
      return reason === undefined ? undefined : refuse(reason, save);
    });
  },
};

function findReason(model: ODataModel, { pressedAt, keys }: Save): string | undefined {
  const { changeSetOf } = new Scope(model, keys, [], changes.GROUP);
  const failure = model._oHelpers.changes.tellUnseen(pressedAt, (key) => changeSetOf(key) !== null);
  return failure?.headers || failure?.statusCode
    ? getText(failure?.statusCode ? "SERVICE_BUSY" : "NO_CONNECTION")
    : failure?.message;
}

async function refuse(reason: string, { isQuiet, onRefused }: Save): Promise<never> {
  onRefused?.();
  if (isQuiet) MessageToast.show(reason);
  else {
    MessageUtil.addTransientErrorMessage(reason);
    MessageUtil.handleTransientMessages({});
  }
  throw new Error(reason);
}

export default unseenEntries;
