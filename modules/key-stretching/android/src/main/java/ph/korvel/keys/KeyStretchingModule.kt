package ph.korvel.keys

import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import javax.crypto.Mac
import javax.crypto.spec.SecretKeySpec

/** Hundreds of thousands of rounds take the app's own code a minute. Android has this method whole from version 8 on only. */
class KeyStretchingModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("KeyStretching")

    AsyncFunction("pbkdf2Sha256") { password: String, salt: String, rounds: Int ->
      val mac = Mac.getInstance("HmacSHA256")
      mac.init(SecretKeySpec(password.toByteArray(), "HmacSHA256"))
      mac.update(salt.toByteArray())
      var last = mac.doFinal(byteArrayOf(0, 0, 0, 1))
      val key = last.copyOf()
      repeat(rounds - 1) {
        last = mac.doFinal(last)
        for (place in key.indices) key[place] = (key[place].toInt() xor last[place].toInt()).toByte()
      }
      key.joinToString("") { "%02x".format(it) }
    }
  }
}
