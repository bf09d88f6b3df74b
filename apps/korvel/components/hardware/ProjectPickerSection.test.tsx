import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { projectService } from '@/apps/korvel/services/hardware/projectService';
import { ProjectPickerSection } from './ProjectPickerSection';

const place = { businessId: 'shop', branchId: 'main' };

test('takes a project that was typed when the panel closes, and adds none beside one that was chosen', async () => {
  const onSelect = jest.fn();
  const closeAfter = async (text: string, chosen?: string) => {
    const panel = render(<ProjectPickerSection {...place} selected={null} onSelect={onSelect} />);
    await act(async () => fireEvent.changeText(screen.getByLabelText('Project'), text));
    if (chosen) await act(async () => fireEvent.press(await screen.findByText(chosen)));
    panel.unmount();
  };
  await closeAfter('Bahay ni Rosa');
  await waitFor(() => expect(onSelect).toHaveBeenCalledTimes(1));
  await closeAfter('Bahay', 'Bahay ni Rosa');
  await waitFor(() => expect(onSelect).toHaveBeenCalledTimes(2));
  expect(onSelect.mock.calls).toMatchObject([[{ name: 'Bahay ni Rosa' }], [{ name: 'Bahay ni Rosa' }]]);
  expect(await projectService.find(place, '')).toHaveLength(1);
});
