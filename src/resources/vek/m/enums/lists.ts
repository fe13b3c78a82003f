import enumeration from "vek/ui/core/enumeration";

/** Enumerations of lists, tables and what filters them. */
export default {
  FacetFilterType: enumeration("Simple", "Light"),
  ListGrowingDirection: enumeration("Downwards", "Upwards"),
  ListKeyboardMode: enumeration("Navigation", "Edit"),
  ListMode: enumeration("None", "SingleSelect", "SingleSelectLeft", "SingleSelectMaster", "MultiSelect", "Delete"),
  ListSeparators: enumeration("All", "Inner", "None"),
  ListType: enumeration("Inactive", "Active", "Detail", "DetailAndActive", "Navigation"),
  P13nPanelType: enumeration("sort", "filter", "group", "columns", "dimeasure"),
  PopinDisplay: enumeration("Block", "Inline", "WithoutHeader"),
  SwipeDirection: enumeration("Both", "LeftToRight", "RightToLeft"),
};
