import { inTurn, Recorder } from "../audio/Recorder";
import { newSecret } from "../cipher";
import { platformId } from "../device";
import { KEEP_OPEN, Refusal, type Service } from "../Service";

let recorder: Recorder | undefined;

export const voiceRecording: Service<"VoiceRecording"> = {
  actions: {
    async initAudioRecorder(options): Promise<typeof KEEP_OPEN> {
      if (platformId !== "windows") document.addEventListener("pause", suspend);
      await inTurn(async () => {
        await recorder?.halt();
        recorder = new Recorder(options, this);
        await recorder.open();
      }).catch(({ message }: Error) => Promise.reject(new Refusal({ code: "init_failed", extra: message })));
      return KEEP_OPEN;
    },
    startRecord: () => whileOpen((open) => open.record()),
    startPlay: () => whileOpen((open) => open.play()),
    pause: () => whileOpen((open) => open.pause()),
    seekPlay: (position) => whileOpen((open) => open.seek(position)),
    close: (use) => whileOpen((open) => open.close(use !== "none")),
    getPlayPosition: () => whileOpen((open) => open.position),
    getState: () => whileOpen((open) => open.state),
    getRecordDuration: () => inTurn(() => recorder?.duration ?? 0),
    onSuspendEvent: () => whileOpen((open) => open.suspend()),
    closeDialog: () => whileOpen((open) => open.interrupt()),
    getEncryptionKeyAsString: newSecret,
  },
};

function whileOpen<Result>(action: (open: Recorder) => Result | Promise<Result>): Promise<Result> {
  return inTurn(() => {
    if (!recorder || recorder.state === "Closed") throw new Refusal("AudioRecorder is closed");
    return action(recorder);
  });
}

function suspend(): void {
  void inTurn(() => recorder?.suspend());
}
