/*
 * Turns a semantic action into the text, icon and button type it shows. meaningOf looks for the
 * action's class in the table, then puts defaults where the row is silent. It also completes the
 * short keys, so a caller gets every field filled.
 */
import type Control from "vek/ui/core/Control";
import getText from "../helpers/getText";

interface Meaning {
  /** The text's key, after "SEMANTIC_". */
  text?: string;
  icon?: string;
  /**
   * Transparent where a row leaves it out.
   */
  type?: VekTypes["vek.m.ButtonType"];
  /** For actions of the share menu, which has room for icon and text. */
  isShared?: boolean;
}

/** How each kind of action looks. */
const MEANINGS: Record<string, Meaning> = {
  AddAction: { text: "ADD", icon: "add" },
  CancelAction: { text: "CANCEL" },
  DeleteAction: { text: "DELETE" },
  DiscussInMurmelAction: { text: "DISCUSS_IN_MURMEL", icon: "messages", isShared: true },
  EditAction: { text: "EDIT", type: "Emphasized" },
  FavoriteAction: { text: "FAVORITE", icon: "star" },
  FilterAction: { text: "FILTER", icon: "filter" },
  FilterSelect: { text: "FILTER", icon: "filter" },
  FlagAction: { text: "FLAG", icon: "flag" },
  ForwardAction: { text: "FORWARD" },
  GroupAction: { text: "GROUP", icon: "group-2" },
  MainAction: { type: "Emphasized" },
  MessagesIndicator: { text: "MESSAGES", icon: "notification", type: "Default" },
  OpenInAction: { text: "OPEN_IN" },
  PositiveAction: { type: "Accept" },
  PrintAction: { text: "PRINT", icon: "printer", isShared: true },
  SaveAction: { text: "SAVE", type: "Emphasized" },
  SendEmailAction: { text: "SEND_EMAIL", icon: "mail", isShared: true },
  SendMessageAction: { text: "SEND_MESSAGE", icon: "message", isShared: true },
  ShareInMurmelAction: { text: "SHARE_IN_MURMEL", icon: "share-3", isShared: true },
  SortAction: { text: "SORT", icon: "sort" },
};

/** The look of an action, with its text in the present language. */
export default function meaningOf(action: Control): Required<Meaning> {
  // The first row in table order that fits wins, so the order matters for an action that is a kind
  // of two rows.
  const name = Object.keys(MEANINGS).find((one) => action.getMetadata().isKindOf(`vek.m.semantic.${one}`));
  // An action without a row ends up with the empty object and so gets the defaults alone.
  const { text, icon, type = "Transparent", isShared = false } = MEANINGS[name ?? ""] ?? {};
  return { text: text ? getText(`SEMANTIC_${text}`) : "", icon: icon ? `vek-icon://${icon}` : "", type, isShared };
}
