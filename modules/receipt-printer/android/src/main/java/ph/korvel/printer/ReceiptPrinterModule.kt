package ph.korvel.printer

import android.annotation.SuppressLint
import android.bluetooth.BluetoothAdapter
import android.bluetooth.BluetoothClass
import android.bluetooth.BluetoothManager
import android.bluetooth.BluetoothSocket
import android.content.Context
import expo.modules.kotlin.exception.CodedException
import expo.modules.kotlin.functions.Coroutine
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.IOException
import java.util.UUID
import kotlinx.coroutines.Dispatchers
import kotlinx.coroutines.delay
import kotlinx.coroutines.withContext

private class PrinterException(code: String, cause: Throwable? = null) : CodedException(code, code, cause)

/** The profile under which receipt printers take plain bytes. */
private val SERIAL_PORT: UUID = UUID.fromString("00001101-0000-1000-8000-00805F9B34FB")

/** What else is paired with a phone. Cheap printers say of themselves that they are nothing in particular. */
private val NO_PRINTERS =
  setOf(
    BluetoothClass.Device.Major.AUDIO_VIDEO,
    BluetoothClass.Device.Major.COMPUTER,
    BluetoothClass.Device.Major.HEALTH,
    BluetoothClass.Device.Major.PERIPHERAL,
    BluetoothClass.Device.Major.PHONE,
    BluetoothClass.Device.Major.WEARABLE,
  )

/**
 * One line to one printer. A printer without paper takes no bytes, for hours if need be: each call waits on a thread of
 * its own, and closing the line ends it.
 */
// The app asks for the permissions before it calls anything here.
@SuppressLint("MissingPermission")
class ReceiptPrinterModule : Module() {
  @Volatile private var line: BluetoothSocket? = null

  override fun definition() = ModuleDefinition {
    Name("ReceiptPrinter")

    AsyncFunction("pairedDevices") Coroutine { ->
      withContext(Dispatchers.IO) {
        bluetooth().bondedDevices
          .filter { it.bluetoothClass?.majorDeviceClass !in NO_PRINTERS }
          .map { mapOf("name" to (it.name ?: ""), "address" to it.address) }
      }
    }

    AsyncFunction("connect") Coroutine { address: String -> withContext(Dispatchers.IO) { connect(address) } }

    AsyncFunction("send") Coroutine { bytes: ByteArray ->
      withContext(Dispatchers.IO) {
        val printer = openLine()
        try {
          printer.outputStream.write(bytes)
          printer.outputStream.flush()
        } catch (error: IOException) {
          throw PrinterException("ERR_PRINTER_LOST", error)
        }
      }
    }

    /** Sends a question, and answers the first byte that comes back in time, or -1. */
    AsyncFunction("ask") Coroutine { question: ByteArray, waitMs: Int ->
      withContext(Dispatchers.IO) { ask(question, waitMs) }
    }

    AsyncFunction("close") Coroutine { -> withContext(Dispatchers.IO) { close() } }

    OnDestroy { close() }
  }

  private fun bluetooth(): BluetoothAdapter {
    val manager = appContext.reactContext?.getSystemService(Context.BLUETOOTH_SERVICE) as? BluetoothManager
    val adapter = manager?.adapter ?: throw PrinterException("ERR_NO_BLUETOOTH")
    if (!adapter.isEnabled) throw PrinterException("ERR_BLUETOOTH_OFF")
    return adapter
  }

  private fun openLine(): BluetoothSocket = line ?: throw PrinterException("ERR_PRINTER_LOST")

  private fun connect(address: String) {
    close()
    val adapter = bluetooth()
    adapter.cancelDiscovery()
    val printer = adapter.getRemoteDevice(address)
    var lastError: IOException? = null
    // Many a cheap printer takes only the second kind.
    for (open in listOf(printer::createRfcommSocketToServiceRecord, printer::createInsecureRfcommSocketToServiceRecord)) {
      val socket = open(SERIAL_PORT)
      line = socket
      try {
        socket.connect()
        return
      } catch (error: IOException) {
        socket.close()
        // Closed from outside: nobody waits for this printer any more.
        if (line !== socket) throw PrinterException("ERR_PRINTER_LOST", error)
        line = null
        lastError = error
      }
    }
    throw PrinterException("ERR_PRINTER_UNREACHABLE", lastError)
  }

  private suspend fun ask(question: ByteArray, waitMs: Int): Int {
    val printer = openLine()
    try {
      val answers = printer.inputStream
      while (answers.available() > 0) answers.read()
      printer.outputStream.write(question)
      printer.outputStream.flush()
      var waited = 0
      while (waited < waitMs) {
        if (answers.available() > 0) return answers.read()
        delay(20)
        waited += 20
      }
      return -1
    } catch (error: IOException) {
      throw PrinterException("ERR_PRINTER_LOST", error)
    }
  }

  private fun close() {
    val printer = line
    line = null
    try {
      printer?.close()
    } catch (_: IOException) {
      // It is gone either way.
    }
  }
}
