import objects from "vek.util.objects";
import type Button from "../Button";
import type Input from "../Input";

const NAME = "vek.ui.unified.FileUploaderHelper";

/** The controls that a file uploader is built of. Its own library has neither fields nor buttons. */
const FileUploaderHelper = {
  createTextField: (id: string) => new (vek.ui.requireSync("vek/m/Input") as typeof Input)(id),
  setTextFieldContent: (field: Input, width: string) => void field.setWidth(width),
  createButton: () => new (vek.ui.requireSync("vek/m/Button") as typeof Button)(),
  addFormClass: () => "vekUiFupM",
  bFinal: true,
};

if (!(objects.getObject(NAME) as { bFinal?: boolean } | undefined)?.bFinal) objects.setObject(NAME, FileUploaderHelper);

export default FileUploaderHelper;
