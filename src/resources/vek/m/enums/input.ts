import enumeration from "vek/ui/core/enumeration";

/** Enumerations of buttons and fields. */
export default {
  ButtonType: enumeration("Default", "Back", "Up", "Accept", "Reject", "Emphasized", "Transparent", "Unstyled"),
  InputType: enumeration("Text", "Email", "Number", "Password", "Tel", "Url"),
  RatingIndicatorVisualMode: enumeration("Full", "Half"),
  SelectListKeyboardNavigationMode: enumeration("None", "Delimited"),
  SelectType: enumeration("Default", "IconOnly"),
  SwitchType: enumeration("Default", "AcceptReject"),
};
