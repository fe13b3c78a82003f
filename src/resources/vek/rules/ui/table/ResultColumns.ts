import askLanguage from "../askLanguage";
import compareResults from "./compareResults";
import DeletedColumn from "./DeletedColumn";
import newRecords, { type ResultParameter } from "./newRecords";
import type RuleSession from "./RuleSession";

/** A table's columns for the rule's result, whose attributes can become others in the vocabulary. */
export default class ResultColumns {
  /** @param control Knows the vocabulary by its expression language. */
  constructor(
    private readonly session: RuleSession,
    private readonly control: Parameters<typeof askLanguage>[0],
  ) {}

  /** The attributes as they are now. */
  get attributes(): ResultParameter[] {
    const name = this.session.context.getProperty("ResultDataObjectName");
    return askLanguage(this.control, (language) => language.getResultInfo(name))?.requiredParams ?? [];
  }

  /** What could be done about each difference; empty texts where there is nothing to do. */
  describe(): { newResults: string; changedResults: string; goneResult: string } {
    const { added, changed, gone } = this.compare();
    return {
      newResults: added.map(({ name }) => name).join(", "),
      changedResults: changed.map(describeResult).join(", "),
      goneResult: gone[0]?.name ?? "",
    };
  }

  add(): void {
    const { added } = this.compare();
    this.session.change(() => newRecords.addResults(this.session, added));
  }

  update(): void {
    const { session } = this;
    const { changed } = this.compare();
    session.change(() => {
      for (const { column: Id, newName: DataObjectAttributeName, newType: BusinessDataType } of changed) {
        const key = session.model.createKey("DecisionTableColumnResults", { ...session.owner, Id });
        session.update(`/${key}`, { DataObjectAttributeName, BusinessDataType });
      }
    });
  }

  /** One by one, since each can be taken back. */
  remove(): void {
    const { session } = this;
    const [{ column: Id }] = this.compare().gone;
    const key = session.model.createKey("DecisionTableColumns", { ...session.owner, Id });
    session.change(() => DeletedColumn.remove(session, session.model.getContext(`/${key}`)));
  }

  private compare(): ReturnType<typeof compareResults> {
    const { model, columns, context } = this.session;
    const keys: string[] = context.getProperty("DecisionTable/DecisionTableColumns") ?? [];
    const held = columns.flatMap(({ Id }, at) => {
      const result = model.getProperty(`/${keys[at]}/Result`);
      if (!result) return [];
      const { DataObjectAttributeId: id, DataObjectAttributeName: name, BusinessDataType: type } = result;
      return [{ column: Id, id, name, type }];
    });
    return compareResults(held, keys.length ? this.attributes : []);
  }
}

/** As in "Note → Remark" and "Amount (Number → String)". */
function describeResult({
  name,
  newName,
  type,
  newType,
}: ReturnType<typeof compareResults>["changed"][number]): string {
  const names = name === newName ? name : `${name} → ${newName}`;
  return type === newType ? names : `${names} (${type} → ${newType})`;
}
