import whileAlive from "../../../whileAlive";
import type Heart from "../../sync/Heart";
import type ODataModel from "../ODataModel";
import type Endpoint from "./Endpoint";
import type EntityStore from "./EntityStore";
import type Helpers from "./Helpers";
import type { Callbacks } from "./joinAnswers";

/** One of the model's helpers. By this they reach each other. */
export default class Helper {
  constructor(protected readonly helpers: Helpers) {}

  protected get model(): ODataModel {
    return this.helpers.model;
  }

  protected get heart(): Heart {
    return this.helpers.heart;
  }

  protected get store(): EntityStore {
    return this.helpers.store;
  }

  protected get endpoint(): Endpoint {
    return this.helpers.endpoint;
  }

  /** Those of an application, which ends with its model. */
  protected callbacksOf({ success, error }: Callbacks): Callbacks {
    return { success: whileAlive.call(this.model, success), error: whileAlive.call(this.model, error) };
  }
}
