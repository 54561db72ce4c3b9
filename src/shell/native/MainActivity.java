import android.app.Dialog;
import android.content.pm.ActivityInfo;
import android.view.View;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.BridgeWebChromeClient;

/** Shows videos on the whole screen, turned as the phone is held. Capacitor ends that at once. */
public class MainActivity extends BridgeActivity {

    private Dialog screen;

    @Override
    protected void load() {
        super.load();
        bridge.getWebView().setWebChromeClient(new BridgeWebChromeClient(bridge) {
            @Override
            public void onShowCustomView(View video, CustomViewCallback callback) {
                int orientation = getRequestedOrientation();
                screen = new Dialog(MainActivity.this, android.R.style.Theme_Black_NoTitleBar_Fullscreen);
                screen.setContentView(video);
                // Also after a step back.
                screen.setOnDismissListener((dialog) -> {
                    setRequestedOrientation(orientation);
                    callback.onCustomViewHidden();
                });
                setRequestedOrientation(ActivityInfo.SCREEN_ORIENTATION_FULL_USER);
                screen.show();
            }

            @Override
            public void onHideCustomView() {
                screen.dismiss();
            }
        });
    }
}
