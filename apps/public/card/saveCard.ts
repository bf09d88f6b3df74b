import { say } from '@/apps/public/kit/say';

const WIDTH = 1500;

const read = (blob: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = reject;
    reader.readAsDataURL(blob);
  });

/** The picture as it is drawn, also where no line is: what it shows from elsewhere is put into it. */
async function pictureOf(drawing: SVGSVGElement): Promise<Blob> {
  const copy = drawing.cloneNode(true) as SVGSVGElement;
  for (const image of copy.querySelectorAll('image')) {
    const logo = await fetch(image.getAttribute('href') ?? '').then((answer) => answer.blob());
    image.setAttribute('href', await read(logo));
  }
  copy.setAttribute('width', '1000');
  copy.setAttribute('height', '630');
  const picture = new Image();
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(copy))}`;
  await picture.decode();
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = WIDTH * 0.63;
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!blob) throw new Error('The card image was not created.');
  return blob;
}

/** Into the phone's own pictures, or to whomever its holder sends it. */
export async function saveCard(drawing: SVGSVGElement, number: string): Promise<void> {
  const file = new File([await pictureOf(drawing)], `${number}.png`, { type: 'image/png' });
  const share = { files: [file], title: say('Save customer rewards card') };
  if (navigator.canShare?.(share)) {
    // Somebody who closes the sheet has changed their mind.
    await navigator.share(share).catch((error: Error) => {
      if (error.name !== 'AbortError') throw error;
    });
    return;
  }
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
