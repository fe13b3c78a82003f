// Apps require it before they use promises. Every browser that can run the framework has sound ones of its own.
import "vek.util.global";
