export * as default from "@cucumber/gherkin";
