import controlTree from "./util/controlTree";
import dialogs from "./util/dialogs";
import fieldBindings from "./util/fieldBindings";
import fieldRows from "./util/fieldRows";
import overlayFocus from "./util/overlayFocus";
import services from "./util/services";

/** What the parts of adaptation share, under one name. */
export default { ...controlTree, ...dialogs, ...fieldBindings, ...fieldRows, ...overlayFocus, ...services };
