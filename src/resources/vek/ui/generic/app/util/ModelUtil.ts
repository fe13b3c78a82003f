import type Message from "vek/ui/core/message/Message";
import type Context from "vek/ui/model/Context";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";

export default class ModelUtil {
  private model?: ODataModel;

  constructor(model: ODataModel) {
    this.model = model;
  }

  /** The entity set of the path's first segment. */
  static getEntitySetFromContext(context?: Context | null): string {
    if (!context) throw new Error("No context");
    return context.getPath?.()?.split("(")[0].slice(1);
  }

  /** Nothing for data that is no entity. */
  getContextFromResponse(entity?: Values): Context | undefined {
    const key = this.model?.getKey(entity);
    return key ? this.model?.getContext(`/${key}`) : undefined;
  }

  /** Whether a control holds input that was refused. */
  hasClientMessages(): boolean {
    const messages: Message[] = vek.ui.getCore().getMessageManager().aMessages;
    return messages.some(
      ({ processor }) => processor?.getMetadata().getName() === "vek.ui.core.message.ControlMessageProcessor",
    );
  }

  destroy(): void {
    this.model = undefined;
  }
}
