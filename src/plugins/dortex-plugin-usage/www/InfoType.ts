/** What a usage record says beside its key and type. Only the fields that were set are sent. */
export default class InfoType {
  i_screen?: string;
  i_view?: string;
  i_element?: string;
  i_action?: string;
  i_behavior?: string;
  i_case?: string;
  i_type?: string;
  i_category?: string;
  i_result?: string;
  i_unit?: string;
  i_measurement?: string;
  i_value?: string;

  setScreen(value?: string): this {
    this.i_screen = value;
    return this;
  }

  setView(value?: string): this {
    this.i_view = value;
    return this;
  }

  setElement(value?: string): this {
    this.i_element = value;
    return this;
  }

  setAction(value?: string): this {
    this.i_action = value;
    return this;
  }

  setBehavior(value?: string): this {
    this.i_behavior = value;
    return this;
  }

  setCase(value?: string): this {
    this.i_case = value;
    return this;
  }

  setType(value?: string): this {
    this.i_type = value;
    return this;
  }

  setCategory(value?: string): this {
    this.i_category = value;
    return this;
  }

  setResult(value?: string): this {
    this.i_result = value;
    return this;
  }

  setUnit(value?: string): this {
    this.i_unit = value;
    return this;
  }

  setMeasurement(value?: string): this {
    this.i_measurement = value;
    return this;
  }

  setValue(value?: string): this {
    this.i_value = value;
    return this;
  }
}
