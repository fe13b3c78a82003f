// biome-ignore-all lint/suspicious/noExplicitAny: each class of model takes settings of its own.
import type Model from "vek/ui/model/Model";
import log from "vek.util.log";
import objects from "vek.util.objects";
import type Manifest from "../Manifest";

interface Declaration {
  dataSource?: string;
  uri?: string;
  type?: string;
  settings?: any;
  preload?: boolean;
}

export interface ModelConfiguration {
  /** The dotted name of the class. */
  type: string;
  /** The constructor's arguments. */
  settings: unknown[];
  /** May be created before the component. */
  preload?: boolean;
}

export interface Sources {
  /** A text stands for the name of a data source. */
  models: Record<string, Declaration | string>;
  dataSources: Record<string, Declaration>;
  /** The component's descriptor, then those of its ancestors. */
  manifests: Manifest[];
}

const ODATA_V2 = "vek.ui.model.odata.v2.ODataModel";
const ODATA_V4 = "vek.ui.model.odata.v4.ODataModel";
const RESOURCE = "vek.ui.model.resource.ResourceModel";
const CLASS_OF_SOURCE: Record<string, string> = {
  OData: ODATA_V2,
  JSON: "vek.ui.model.json.JSONModel",
  XML: "vek.ui.model.xml.XMLModel",
};

/** The models that a descriptor declares. One that is declared wrongly is logged and left out. */
const manifestModels = {
  configure(sources: Sources): Record<string, ModelConfiguration> {
    const entries = Object.keys(sources.models).map((name) => [name, configure(name, sources)]);
    return Object.fromEntries(entries.filter(([, configuration]) => configuration));
  },

  create(configurations: Record<string, ModelConfiguration>, owner: string): Record<string, Model> {
    const models: Record<string, Model> = {};
    for (const [name, { type, settings }] of Object.entries(configurations)) {
      try {
        const ModelClass =
          objects.getObject(type) ?? vek.ui.requireSync(vek.util.getResourceName(type, "")) ?? objects.getObject(type);
        const model = new ModelClass(...settings);
        // A descriptor can't name a parser: that needs the metadata, which the model loads.
        if (model.oMessageParser === undefined) model._provideMessageParser?.();
        models[name] = model;
      } catch (error) {
        log.error(
          `Component Manifest: The model "${name}" of the class "${type}" could not be created. ${error}`,
          owner,
        );
      }
    }
    return models;
  },
};

function configure(name: string, sources: Sources): ModelConfiguration | undefined {
  const given = sources.models[name];
  const model = typeof given === "string" ? { dataSource: given } : given;
  const source = model.dataSource ? sources.dataSources[model.dataSource] : undefined;
  const sourceClass = source?.settings?.odataVersion === "4.0" ? ODATA_V4 : CLASS_OF_SOURCE[source?.type ?? "OData"];
  const type = model.type ?? (source && sourceClass);
  if (!type || (model.dataSource && !source)) {
    const fault = source || !model.dataSource ? 'Missing "type"' : `Missing dataSource "${model.dataSource}"`;
    tell(sources, `${fault} for model "${name}"`);
    return undefined;
  }

  const uri = uriOf(sources, "vek.pelto", "models", name) ?? uriOf(sources, "vek.app", "dataSources", model.dataSource);
  const [first, ...rest] = [model.settings ?? []].flat();
  let settings = [uri, first, ...rest].filter((argument, index) => index > 1 || argument !== undefined);
  if (type === ODATA_V2 || type === ODATA_V4) {
    const annotations = [source?.settings?.annotations ?? []].flat().flatMap((annotation: string) => {
      const address = uriOf(sources, "vek.app", "dataSources", annotation);
      if (!address) tell(sources, `Missing dataSource "${annotation}" for the annotations of model "${name}"`);
      return address ?? [];
    });
    const more = type === ODATA_V4 ? { synchronizationMode: "None" } : {};
    settings = [
      {
        ...(uri && { serviceUrl: addSystem(uri) }),
        ...(annotations.length > 0 && { annotationURI: annotations }),
        ...more,
        ...first,
      },
    ];
  } else if (type === RESOURCE) {
    settings = [{ bundleUrl: uri, ...first }];
  }
  return { type, settings, preload: model.preload };
}

function tell({ manifests }: Sources, fault: string): void {
  log.error(`Component Manifest: ${fault}`, manifests[0].getComponentName());
}

/** An address counts from the descriptor that gives it. */
function uriOf({ manifests }: Sources, namespace: string, section: string, name?: string): string | undefined {
  if (name === undefined) return undefined;
  for (const manifest of manifests) {
    const uri = manifest.getEntry(`/${namespace}/${section}`)?.[name]?.uri;
    if (uri) return manifest.resolveUri(uri);
  }
  return undefined;
}

/** A service is asked in the client and on the server that the page was opened for. */
function addSystem(uri: string): string {
  const [path, query = ""] = uri.split(/\?(.*)/);
  const own = new URLSearchParams(query);
  const ofPage = new URLSearchParams(location.search);
  const added = ["vek-client", "vek-server"]
    .filter((name) => ofPage.get(name) && !own.has(name))
    .map((name) => `${name}=${encodeURIComponent(ofPage.get(name) as string)}`);
  return added.length ? `${path}?${[query, ...added].filter(Boolean).join("&")}` : uri;
}

export default manifestModels;
