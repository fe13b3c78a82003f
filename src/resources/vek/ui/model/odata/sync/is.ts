import type { Change } from "./types";

const isEdit = ({ what }: Change): boolean => what === "edit";

const isDoubtful = ({ state }: Change): boolean => state === "doubtful";

const hasLeft = (change: Change): boolean => change.state === "sent" || isDoubtful(change);

/** What a change is, and how far it has come. */
const is = {
  edit: isEdit,
  editAt: (change: Change, path: string): boolean => isEdit(change) && change.path === path,
  creation: ({ what }: Change): boolean => what === "creation",
  deletion: ({ what }: Change): boolean => what === "deletion",
  /** Part of what the record will hold. */
  ofRecord: ({ what }: Change): boolean => what === "edit" || what === "creation",
  doubtful: isDoubtful,
  /** Whether the service may have carried it out. */
  sent: hasLeft,
  /** Whether it has yet to end. */
  open: (change: Change): boolean => change.state === "waiting" || hasLeft(change),
};

export default is;
