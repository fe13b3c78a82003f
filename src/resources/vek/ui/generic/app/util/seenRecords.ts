import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import kindOfStatus from "vek/ui/model/odata/kindOfStatus";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";

const modelOf = (context: Context) => context.getModel() as ODataModel;

/** For actions on a record: the user has decided by what the page shows of it, and the service must have the same. */
const seenRecords = {
  /**
   * The mark of the version that is shown. Nothing while the user's own edits of it are to be saved: they change it, and
   * carry the mark themselves.
   */
  eTagOf(context: Context): string | undefined {
    const model = modelOf(context);
    const key = context.getPath().slice(1);
    const isEdited = key in model.mChangedEntities || model.isLaundering(`/${key}`);
    return isEdited ? undefined : model.getETag(model.getOriginalProperty(`/${key}`));
  },

  /** After a refusal, so that the user sees what has changed, and can decide anew. Ends once he can. */
  renew(context: Context, { statusCode }: RequestError): Promise<void> {
    return new Promise((resolve) => {
      if (kindOfStatus(statusCode) !== "conflict") return resolve();
      modelOf(context).read(context.getPath(), { success: () => resolve(), error: () => resolve() });
    });
  },
};

export default seenRecords;
