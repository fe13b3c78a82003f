import log from "vek.util.log";
import { vi } from "vitest";
import { own } from "../../../../show";

const EXTENSIONS = "https://schemas.vek.example/vekpelto/extension";
const NAMESPACES = `xmlns="vek.m" xmlns:mvc="vek.ui.core.mvc" xmlns:core="vek.ui.core" xmlns:h="http://www.w3.org/1999/xhtml"
  xmlns:data="${EXTENSIONS}/vek.ui.core.CustomData/1" xmlns:template="${EXTENSIONS}/template/1"`;

export const viewXml = (content: string, attributes = "") =>
  `<mvc:View ${NAMESPACES} ${attributes}>${content}</mvc:View>`;

export const fragmentXml = (content: string) =>
  `<core:FragmentDefinition ${NAMESPACES}>${content}</core:FragmentDefinition>`;

/** The view "v", for the length of the test. */
export const xmlView = (content: string, settings?: object, attributes?: string) =>
  own(vek.ui.xmlview({ id: "v", viewContent: viewXml(content, attributes), ...settings }));

/** Makes files loadable by their resource names. */
export const provide = (modules: Record<string, string>) =>
  vek.util.registerPreloadedModules({ version: "2.0", modules });

/** The messages logged at that level from now on. */
export function logged(level: "error" | "warning"): string[] {
  const messages: string[] = [];
  vi.spyOn(log, level).mockImplementation((message) => void messages.push(String(message)));
  return messages;
}
