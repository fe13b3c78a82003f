import log from "vek.util.log";
import type { Value } from "../../../types";
import type { Annotations } from "../../AnnotationParser";
import type { EntitySet } from "../../metadata/schema";
import ODataMetadata from "../../ODataMetadata";
import ODataMetaModel from "../../ODataMetaModel";
import ODataAnnotations from "../ODataAnnotations";
import Helper from "./Helper";
import type Helpers from "./Helpers";
import type { ModelParameters } from "./records";

/** What the service says about itself: its metadata, its annotations, and the meta model that joins the two. */
export default class ServiceDescription extends Helper {
  readonly metadata: ODataMetadata;
  readonly annotations: ODataAnnotations;
  /** Once it has been asked for. */
  metaModel?: ODataMetaModel;
  isMetaModelLoaded?: boolean;

  constructor(helpers: Helpers, parameters: ModelParameters) {
    super(helpers);
    const { endpoint, model, shared } = helpers;
    const { "vek-contextid-accept": softState } = endpoint.defaultHeaders;
    const headers = { ...endpoint.customHeaders, ...(softState && { "vek-contextid-accept": softState }) };
    shared.oMetadata ??= new ODataMetadata(endpoint.metadataUrl, {
      async: true,
      user: model.sUser,
      password: model.sPassword,
      headers,
      namespaces: parameters.metadataNamespaces,
      withCredentials: model.bWithCredentials,
    });
    this.metadata = shared.oMetadata;

    this.annotations = new ODataAnnotations(this.metadata, {
      source: model.sAnnotationURI,
      skipMetadata: model.bSkipMetadataAnnotationParsing,
      headers,
      combineEvents: true,
    });
    this.annotations.attachAllFailed(model.onAnnotationsFailed, model);
    this.annotations.attachSomeLoaded(model.onAnnotationsLoaded, model);

    this.metadata.loaded().then(() => model._initializeMetadata());
    if (!this.metadata.isLoaded()) this.metadata.attachFailed(model.onMetadataFailed, model);
  }

  /** Tells the listeners and the bindings that the metadata is there. */
  _initializeMetadata(): void {
    const { model, metadata } = this;
    if (model.bDestroyed) return;
    metadata.detachFailed(model.onMetadataFailed, model);
    model.fireMetadataLoaded({ metadata });
    for (const binding of model.aBindings) {
      if ("bInitial" in binding) binding.initialize();
      else binding.checkUpdate();
    }
  }

  getMetaModel(): ODataMetaModel {
    if (this.metaModel) return this.metaModel;
    this.metaModel = new ODataMetaModel(this.metadata, this.annotations, {
      addAnnotationUrl: (urls) => this.model.addAnnotationUrl(urls),
    });
    const join = () => {
      this.isMetaModelLoaded = true;
      this.model.checkUpdate(false, false, undefined, true);
    };
    this.metaModel.loaded().then(join, (reason) => {
      // The annotations fail with the list of their sources' errors.
      const [{ message }] = [reason].flat();
      log.error(`error in ODataMetaModel.loaded(): ${message}`, undefined, "vek.ui.model.odata.v2.ODataModel");
      this.annotations.attachEventOnce("someLoaded", join);
    });
    return this.metaModel;
  }

  /** Loads further annotation documents, and further metadata from addresses that contain "$metadata". */
  async addAnnotationUrl(given: string | string[]): Promise<{ annotations: Annotations; entitySets: EntitySet[] }> {
    const { annotations } = this;
    const urls = [given].flat().map((url) => (url.startsWith("$metadata") ? `${this.endpoint.url}/${url}` : url));
    const added = await this.metadata._addUrl(urls.filter((url) => url.includes("$metadata")));
    await Promise.all(added.map(({ metadataString }) => annotations.addSource({ type: "xml", data: metadataString })));
    await annotations.addSource(urls.filter((url) => !url.includes("$metadata")));
    return { annotations: annotations.getData(), entitySets: added.flatMap(({ entitySets }) => entitySets) };
  }

  /** For a data path that goes on into the metadata with "/#", or into the meta model with "/##". */
  valueAt(path: string): Value {
    if (!this.model.isMetaModelPath(path)) return this.metadata._getAnnotation(path);
    const metaModel: ODataMetaModel = this.model.getMetaModel();
    if (!this.isMetaModelLoaded) return null;
    const [dataPath, metaPath] = path.split("/##");
    return metaModel.getProperty(metaPath, metaModel.getMetaContext(dataPath));
  }

  destroy(): void {
    this.metadata.detachFailed(this.model.onMetadataFailed, this.model);
    this.annotations.destroy();
    this.metaModel?.destroy();
  }
}
