/*
 * Draws a button, with words or as an icon, that opens a `ChoiceMenu` of export formats. It makes
 * no file itself: each choice closes the menu and calls the function that the caller has passed
 * for it. Which formats are offered follows from which of these functions are there. Whether the
 * menu is open is known only here.
 */
import Download from 'lucide-react-native/icons/download';
import FileSpreadsheet from 'lucide-react-native/icons/file-spreadsheet';
import FileText from 'lucide-react-native/icons/file-text';
import Sheet from 'lucide-react-native/icons/sheet';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Printer } from '@/ui/icons/lineIcons';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { opensDialog, Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import { ChoiceMenu } from './ChoiceMenu';

/**
 * CSV and PDF are always offered. The other two entries appear with their callbacks, so a caller
 * can pass `undefined` on, as the date toolbar does with `onXlsx`.
 */
export interface ExportMenuButtonProps {
  onCsv: () => void;
  /** Absent: the list has no such file. */
  onXlsx?: () => void;
  onPdf: () => void;
  /** Prints on paper at once. */
  onPrint?: () => void;
  /**
   * Makes the button with words smaller; the icon stays as it is.
   */
  compact?: boolean;
  /** In a line without room for words. */
  isIcon?: boolean;
}

export function ExportMenuButton({
  onCsv,
  onXlsx,
  onPdf,
  onPrint,
  compact = false,
  isIcon = false,
}: ExportMenuButtonProps) {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  // The menu closes first: an export may show a layer of its own.
  const closeAnd = (run: () => void) => () => {
    // `closeAnd` is called for each choice while drawing, but this part runs only on a press.
    // Closing is asked for before the export starts, so the menu goes away even if `run` throws.
    close();
    // Still in the same press: React draws the closed menu together with whatever `run` has set by
    // then. A promise that it returns is not waited for, so progress and failure are the caller's
    // to show.
    run();
  };
  // Both forms of the button open the same menu and have the same name for screen readers, as
  // neither an icon nor "▾" reads well. With all four callbacks the order is CSV, Excel, PDF,
  // print; with only the required ones two entries are left.
  return (
    <>
      {isIcon ? (
        <KitIconButton
          aria-label="Export data"
          {...opensDialog}
          onPress={() => setOpen(true)}
          icon={<Download size={20} color={colors.brandDark} />}
        />
      ) : (
        <Tappable
          aria-label="Export data"
          {...opensDialog}
          onPress={() => setOpen(true)}
          hoveredStyle={atoms.softer}
          style={[styles.button, compact && styles.buttonCompact]}
        >
          <AppText
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.75}
            style={[styles.label, compact && styles.labelCompact]}
          >
            Export ▾
          </AppText>
        </Tappable>
      )}
      <ChoiceMenu
        visible={open}
        title="Export format"
        closeName="Close export menu"
        onClose={close}
        choices={[
          {
            key: 'csv',
            label: 'CSV spreadsheet',
            icon: <FileSpreadsheet size={20} color={colors.brand} />,
            onPress: closeAnd(onCsv),
          },
          ...(onXlsx
            ? [
                {
                  key: 'xlsx',
                  label: 'Excel workbook',
                  icon: <Sheet size={20} color={colors.success} />,
                  onPress: closeAnd(onXlsx),
                },
              ]
            : []),
          {
            key: 'pdf',
            label: 'PDF report',
            icon: <FileText size={20} color={colors.danger} />,
            onPress: closeAnd(onPdf),
          },
          ...(onPrint
            ? [
                {
                  key: 'print',
                  label: 'Print table',
                  icon: <Printer size={20} color={colors.brandDark} />,
                  onPress: closeAnd(onPrint),
                },
              ]
            : []),
        ]}
      />
    </>
  );
}

/**
 * The compact styles stand last where they are used and override the full ones: the least width
 * goes from 108 to 84, the label to 12.
 */
const styles = StyleSheet.create({
  button: {
    minHeight: sizing.buttonHeight,
    minWidth: 108,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  buttonCompact: { minHeight: 44, minWidth: 84, paddingHorizontal: spacing.sm },
  label: { color: colors.brandDark, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
  labelCompact: { fontSize: 12 },
});
