import type Message from "vek/ui/core/message/Message";

const manager = () => vek.ui.getCore().getMessageManager();

/** What the user is told once, and which then goes: the messages with the flag `persistent`. */
const transientMessages = {
  /** The ids of those that a toast shows. */
  inToast: new Set<string | undefined>(),

  list: (): Message[] => manager().aMessages.filter(({ persistent }) => persistent),

  /** Without those that a toast shows already. */
  listWaiting: (): Message[] => transientMessages.list().filter(({ id }) => !transientMessages.inToast.has(id)),

  /** @returns To be called when the toast closes. */
  noteToast(message: Message): () => void {
    transientMessages.inToast.add(message.id);
    return () => {
      transientMessages.inToast.delete(message.id);
      manager().removeMessages(message);
    };
  },
};

export default transientMessages;
