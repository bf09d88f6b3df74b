import CommonCrypto
import ExpoModulesCore

/** Hundreds of thousands of rounds take the app's own code a minute. */
public class KeyStretchingModule: Module {
  public func definition() -> ModuleDefinition {
    Name("KeyStretching")

    AsyncFunction("pbkdf2Sha256") { (password: String, salt: String, rounds: Int) -> String in
      let salted = Array(salt.utf8)
      var key = [UInt8](repeating: 0, count: Int(CC_SHA256_DIGEST_LENGTH))
      CCKeyDerivationPBKDF(
        CCPBKDFAlgorithm(kCCPBKDF2), password, password.utf8.count, salted, salted.count,
        CCPseudoRandomAlgorithm(kCCPRFHmacAlgSHA256), UInt32(rounds), &key, key.count
      )
      return key.map { String(format: "%02x", $0) }.joined()
    }
  }
}
