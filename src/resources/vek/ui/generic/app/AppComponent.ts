import AppComponent from "vek/suite/ui/generic/template/lib/AppComponent";

// Another name for the very same class.
export default AppComponent;
