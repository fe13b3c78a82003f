import { isAndroidDevice, isIOSDevice, isWindowsDevice } from "../../../common/platform";
import type { ToolbarItem } from "../../../dortex-plugin-toolbar/www/toolbar";
import { tell, text } from "../client";
import { needsConsentGate, windowsHost } from "../platform";
import { showLog } from "./logViewer";
import { showConsents } from "./permissions";
import { showSettings } from "./settings";

type ToolbarAction = [item: ToolbarItem, press: () => void];

export function fillToolbar(): void {
  const { Toolbar } = vek;
  const add = (entries: ToolbarAction[]) => {
    for (const [item, press] of entries) Toolbar.addItem(item, press);
    // The toolbar is the only way on from there.
    if (container.isErrorPage()) Toolbar.show();
  };
  Toolbar.clear(() => {
    if (isWindowsDevice()) container.printer.isAvailable((canPrint) => add(windowsEntries(canPrint)));
    else add(deviceEntries());
  });
}

function deviceEntries(): ToolbarAction[] {
  const { SHOW_AS_ACTION_NEVER, SHOW_AS_ACTION_ALWAYS } = vek.Toolbar;
  const entry = (id: string, icon: string, press: () => void, showAsAction = SHOW_AS_ACTION_NEVER): ToolbarAction => [
    { label: text(id), id, icon, showAsAction },
    press,
  ];
  return [
    entry("settings", "korv_settings", showSettings),
    isAndroidDevice()
      ? entry("view_log", "korv_home", showLog)
      : entry("view_log", "korv_log", showLog, SHOW_AS_ACTION_ALWAYS),
    ...(needsConsentGate() ? [entry("permissions", "korv_permissions", showConsents)] : []),
    entry("print", "korv_print", print),
  ];
}

function windowsEntries(canPrint: boolean): ToolbarAction[] {
  const showAsAction = vek.Toolbar.SHOW_AS_ACTION_NEVER;
  const own = (id: string, icon: string, press: () => void): ToolbarAction => [
    { label: text(id), id, icon, showAsAction, section: "secondary", placement: "bottom" },
    press,
  ];
  const hosted = (name: string, label: string, details?: Partial<ToolbarItem>): ToolbarAction => [
    { label: text(name, label), id: name, icon: name, section: "primary", placement: "bottom", ...details },
    () => windowsHost.fireEvent(`${name}_btn_clicked`),
  ];
  if (!canPrint) console.log("Print not supported");
  return [
    own("settings", "settings", showSettings),
    own("about", "world", showAbout),
    hosted("view_log", "View Log", { id: "cmdViewLog", icon: "showresults", section: "secondary" }),
    hosted("help", "Help", { section: "secondary" }),
    ...(/phone/i.test(navigator.userAgent) ? [] : [hosted("back", "Back")]),
    hosted("home", "Home"),
    hosted("refresh", "Refresh"),
    ...(canPrint ? [hosted("print", "Print", { hidden: "true" })] : []),
  ];
}

function showAbout(): void {
  const version = text("version_value", container.plugins["dortex-plugin-nuvraclient"]);
  container.dialogs.alert(`${text("version")} ${version}`, null, text("about_title"), text("ok"));
}

function print(): void {
  const { printer } = container;
  printer.isAvailable((isAvailable) => {
    if (!isAvailable) tell("service_not_available", "print_title");
    else if (isIOSDevice()) printer.print();
    else printer.print(location.href, location.pathname.split("/").at(-1));
  });
}
