/** The keys of the default configuration elements and of the standard settings. */
export default {
  DEFAULT_MODE_KEY: "vek_mode",
  DEFAULT_HIERARCHY_KEY: "vek_hierarchy",
  DEFAULT_CONTAINER_SINGLE_LAYOUT_KEY: "vek_container_layout_single",
  DEFAULT_CONTAINER_DUAL_LAYOUT_KEY: "vek_container_layout_dual",
  DEFAULT_CONTAINER_TOOLBAR_SCHEME_KEY: "vek_container_toolbar",
  DEFAULT_GANTTCHART_TOOLBAR_SCHEME_KEY: "vek_chart_toolbar",
  EMPTY_TOOLBAR_SCHEME_KEY: "vek_empty_toolbar",
  DEFAULT_CHART_SCHEME_KEY: "vek_main",
  DEFAULT_MAIN_CHART_SCHEME_KEY: "vek_main",
  DEFAULT_OBJECT_TYPE_KEY: "vek_object",
  SETTING_ITEM_ENABLE_NOW_LINE_KEY: "vek_enableNowLine",
  SETTING_ITEM_ENABLE_CURSOR_LINE_KEY: "vek_enableCursorLine",
  SETTING_ITEM_ENABLE_VERTICAL_LINE_KEY: "vek_enableVerticalLine",
  SETTING_ITEM_ENABLE_TIME_SCROLL_SYNC_KEY: "vek_enableTimeScrollSync",
} as const;
