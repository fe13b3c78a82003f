import type Dialog from "vek/m/Dialog";
import "vek/ui/core/Fragment";
import JSONModel from "vek/ui/model/json/JSONModel";
import ResourceModel from "vek/ui/model/resource/ResourceModel";
import log from "vek.util.log";
import objects from "vek.util.objects";
import "./library";

export interface ScanResult {
  text: string;
  /** Only for a code that the camera has read. */
  format?: string;
  cancelled: boolean;
}

interface Plugin {
  scan(
    onResult: (result: Omit<ScanResult, "cancelled"> & { cancelled?: unknown }) => void,
    onError: (error: unknown) => void,
  ): void;
}

interface Settings {
  isFeatureEnabled?(name: string, success: (isEnabled: boolean) => void, failure: () => void): void;
}

type Callback<Value> = ((value: Value) => unknown) | null;

/** The name under which the server's feature vector lists the device's scanner. */
const FEATURE = "dortex-plugin-barcodescanner.BarcodeScanner";
const SETTINGS_EVENTS = ["settingsDone", "SettingCompleted", "mockSettingsDone"];

const status = new JSONModel({ available: false });
const entry = new JSONModel();
let plugin: Plugin | undefined;
/** The feature check that has not answered yet; the answer of an earlier one counts for nothing. */
let pendingCheck: object | undefined;
let isReady = true;
let dialog: Dialog | undefined;
/** Whom the open dialog answers. */
let asker: { success?: Callback<ScanResult>; liveUpdate?: Callback<{ newValue: string }> } | undefined;

/** Reads a barcode with the camera where the device and the server allow it, and otherwise lets the user type it. */
const BarcodeScanner = {
  scan(success?: Callback<ScanResult>, failure?: Callback<unknown>, liveUpdate?: Callback<{ newValue: string }>): void {
    if (!isReady) {
      log.error("Barcode scanning is already in progress.");
      return;
    }
    isReady = false;
    if (status.getProperty("/available") && !plugin && !pendingCheck) lookUpPlugin();
    const askUser = (isNoScanner: boolean) => {
      asker = { success, liveUpdate };
      entry.setData({ barcode: "", isNoScanner });
      dialog ??= createDialog();
      dialog.open();
    };
    if (!plugin) {
      askUser(true);
      return;
    }
    plugin.scan(
      (result) => {
        isReady = true;
        if (result.cancelled && result.cancelled !== "false") askUser(false);
        else call(success, Object.assign(result, { cancelled: false }));
      },
      (error) => {
        log.error("Barcode scanning failed.");
        isReady = true;
        call(failure, error);
      },
    );
  },

  closeScanDialog(): void {
    if (!dialog) return;
    asker = undefined;
    isReady = true;
    dialog.close();
  },

  /** Its "/available" says whether scanning is offered. */
  getStatusModel: (): JSONModel => status,
};

function call<Value>(callback: Callback<Value> | undefined, value: Value): void {
  if (typeof callback === "function") callback(value);
}

function createDialog(): Dialog {
  const created = vek.ui.xmlfragment<Dialog>("vek.ndc.BarcodeScanDialog", {
    onOK: () => answer(false),
    onCancel: () => answer(true),
    onLiveChange: (event: { getParameter(name: string): string }) =>
      call(asker?.liveUpdate, { newValue: event.getParameter("newValue") }),
  });
  created.setModel(entry).setModel(new ResourceModel({ bundleName: "vek.ndc.messagebundle" }), "i18n");
  // Escape closes the dialog by itself, which counts as Cancel. By the time it has closed, a new scan may be asking.
  let dismissed: typeof asker;
  created.attachBeforeClose(() => {
    dismissed = asker;
  });
  return created.attachAfterClose(() => asker === dismissed && answer(true));
}

function answer(cancelled: boolean): void {
  if (!asker) return;
  const { success } = asker;
  BarcodeScanner.closeScanDialog();
  call(success, { text: entry.getProperty("/barcode"), cancelled });
}

function checkFeature(): void {
  plugin = pendingCheck = undefined;
  status.setProperty("/available", true);
  const settings = objects.getObject("vek.Settings") as Settings | undefined;
  if (!settings) {
    log.debug("No vek.Settings. No feature vector available.");
    lookUpPlugin();
    return;
  }
  if (typeof settings.isFeatureEnabled !== "function") {
    log.warning("BarcodeScanner: Feature vector (vek.Settings.isFeatureEnabled) is not available");
    return;
  }
  const check = {};
  const settle = (conclude: () => void) => {
    if (pendingCheck !== check) return;
    pendingCheck = undefined;
    conclude();
  };
  pendingCheck = check;
  settings.isFeatureEnabled(
    FEATURE,
    (isEnabled) => settle(isEnabled ? lookUpPlugin : disable),
    () => settle(() => log.warning("BarcodeScanner: Feature check failed")),
  );
}

function disable(): void {
  status.setProperty("/available", false);
  log.warning("BarcodeScanner: Feature disabled");
}

function lookUpPlugin(): void {
  const bridge = objects.getObject("container") as { barcodeScanner?: Plugin } | undefined;
  // In a plain browser, an element with the id "container" is a global of that name.
  if (!bridge || bridge instanceof Node) {
    log.info("BarcodeScanner: The app runs outside the container.");
    return;
  }
  plugin = bridge.barcodeScanner;
  if (plugin) {
    log.debug("BarcodeScanner: The container's plugin is available.");
    return;
  }
  status.setProperty("/available", false);
  log.error("BarcodeScanner: The plugin container.barcodeScanner is missing.");
}

/** On Windows, plugins tell each other what has happened on a queue of their own. */
const queue = objects.getObject("container.appEvents") as EventTarget | undefined;
for (const type of SETTINGS_EVENTS) {
  document.addEventListener(type, checkFeature);
  queue?.addEventListener(type, checkFeature);
}
checkFeature();

export default BarcodeScanner;
