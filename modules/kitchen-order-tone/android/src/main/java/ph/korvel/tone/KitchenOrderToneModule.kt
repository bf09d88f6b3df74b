package ph.korvel.tone

import android.app.Activity
import android.content.Intent
import android.media.Ringtone
import android.media.RingtoneManager
import android.net.Uri
import expo.modules.kotlin.Promise
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

private const val CHOOSE = 7421

/** The device's own sounds: a cook knows them, and hears them over the stove. */
class KitchenOrderToneModule : Module() {
  private var asking: Promise? = null

  // One that nobody holds may be cut off.
  private var playing: Ringtone? = null

  private val usual: Uri?
    get() = RingtoneManager.getDefaultUri(RingtoneManager.TYPE_NOTIFICATION)

  override fun definition() = ModuleDefinition {
    Name("KitchenOrderTone")

    AsyncFunction("play") { uri: String? ->
      playing?.stop()
      playing = RingtoneManager.getRingtone(appContext.reactContext, uri?.let(Uri::parse) ?: usual)
      playing?.play()
      playing != null
    }

    AsyncFunction("chooseTone") { currentUri: String?, promise: Promise ->
      asking?.resolve(null)
      asking = promise
      val picker =
        Intent(RingtoneManager.ACTION_RINGTONE_PICKER)
          .putExtra(RingtoneManager.EXTRA_RINGTONE_TYPE, RingtoneManager.TYPE_NOTIFICATION)
          .putExtra(RingtoneManager.EXTRA_RINGTONE_SHOW_SILENT, false)
          .putExtra(RingtoneManager.EXTRA_RINGTONE_EXISTING_URI, currentUri?.let(Uri::parse) ?: usual)
      appContext.throwingActivity.startActivityForResult(picker, CHOOSE)
    }

    OnActivityResult { activity, (requestCode, resultCode, data) ->
      if (requestCode == CHOOSE) {
        @Suppress("DEPRECATION")
        val chosen = data?.getParcelableExtra<Uri>(RingtoneManager.EXTRA_RINGTONE_PICKED_URI)
        asking?.resolve(
          if (resultCode != Activity.RESULT_OK || chosen == null) null
          else mapOf("uri" to chosen.toString(), "title" to RingtoneManager.getRingtone(activity, chosen)?.getTitle(activity)),
        )
        asking = null
      }
    }
  }
}
