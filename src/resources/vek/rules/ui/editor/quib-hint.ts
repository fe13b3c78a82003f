import type CodeMirror from "vek/ui/thirdparty/codemirror";
import library from "../library";
import type { Suggestion } from "../parser/businessLanguage/suggestions/SuggestionList";
import smallLetters from "../parser/infrastructure/util/smallLetters";
import type ExpressionLanguage from "../services/ExpressionLanguage";

export interface Hints {
  list: Suggestion[];
  from: CodeMirror.Position;
  to: CodeMirror.Position;
}

declare module "codemirror" {
  interface EditorConfiguration {
    relDelegate?: Pick<ExpressionLanguage, "getSuggestions">;
    returnType?: string;
    collection?: boolean;
    expressionEditor?: object;
    /** These two stand before the text of a decision table's cell. */
    headerValue?: string;
    fixedOperator?: string;
    filterOutStructuredCond?: boolean;
    /** Where the word at the cursor stands is marked. */
    highlightSelectionMatches?: boolean;
    /** The field has the focus. */
    stillNeedShowHint?: boolean;
    /** The text has changed since the field was left last. */
    shouldValidate?: boolean;
  }

  interface Editor {
    /** The last answer, with the text that it was for. */
    currentHintData?: { key: string; data: Omit<Hints, "list"> & { listCompletion: Suggestion[] } };
  }
}

/** What may follow at the cursor. Where the language has no answer, the former one is narrowed down. */
export default function quibHint(
  editor: CodeMirror.Editor,
  options: { completeSingle?: boolean } = {},
): Hints | undefined {
  options.completeSingle = false;
  const to = editor.getCursor();
  const [header, operator] = [editor.getOption("headerValue"), editor.getOption("fixedOperator")];
  const prefix = header ? `${header} ${operator ? `${operator} ` : ""}` : "";
  const key = prefix + editor.getRange({ line: 0, ch: 0 }, to);
  const list = ask(editor, key) ?? narrow(editor.currentHintData, key);
  if (!list.length) return undefined;

  const line = editor.getLine(to.line).slice(0, to.ch) + list[0].completion;
  const from = { line: to.line, ch: Math.max(smallLetters(line).lastIndexOf(smallLetters(list[0].text)), 0) };
  editor.currentHintData = { key, data: { from, to, listCompletion: list } };
  return editor.getOption("stillNeedShowHint") ? { list, from, to } : undefined;
}

function ask(editor: CodeMirror.Editor, text: string): Suggestion[] | undefined {
  const language = editor.getOption("relDelegate");
  const all = language?.getSuggestions(text, editor.getOption("returnType"), editor.getOption("collection"))?.suggs;
  if (!editor.getOption("filterOutStructuredCond")) return all ?? undefined;
  return all?.filter(({ info }) => info?.category !== library.ExpressionCategory.structuredCond);
}

function narrow(last: CodeMirror.Editor["currentHintData"], text: string): Suggestion[] {
  if (!last || text.length < last.key.length) return [];
  return last.data.listCompletion
    .filter(({ completion }) => (last.key + completion).startsWith(text))
    .map((entry) => ({ ...entry, completion: entry.completion.slice(text.length - last.key.length) }))
    .filter(({ completion }) => completion);
}
