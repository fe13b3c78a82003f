import type Control from "vek/ui/core/Control";
import type Button from "../Button";

export interface AdaptOptions {
  /** Marks the pages whose headers are adapted. */
  bStylePage?: boolean;
  bMoveTitle?: boolean;
  /** "initialPage": only on the page that a navigation container shows first. */
  bHideBackButton?: boolean | "initialPage";
  /** Hides a header that is left empty. */
  bCollapseHeader?: boolean;
  /** Also adapts what is added to a bar later. */
  bLateAdaptation?: boolean;
  iSearchDepth?: number;
}

export interface TitleInfo {
  id: string;
  text: string;
  oControl: Control;
  sChangeEventId: string;
}

export interface AdaptationResult {
  oTitleInfo: TitleInfo | null;
  oSubTitleInfo: TitleInfo | null;
  oBackButton: Button | null;
  oStyledPage: Control | null;
}
