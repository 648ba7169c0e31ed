/*
 * Draws a group of switches from a fixed table, one for each row. The current values come from the
 * preferences provider, and a flipped switch goes back through its notifier under the same name. A
 * change that can't be stored ends in a toast.
 */
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneSettingsGroup } from '#shared/ui/cells/corvane-settings-group.tsx';
import {
  CorvaneSettingsIcon,
  type CorvaneSettingsIconTone,
} from '#shared/ui/cells/corvane-settings-icon.tsx';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  type ChatMessageSoundSwitches,
  chatMessageSoundPreferencesProvider,
} from '../application/chat-message-sound-preferences.ts';

interface SwitchRow {
  /**
   * Reads the value, names the preference to set and serves as React's key, so it has to be unique
   * among the rows. A name that the preferences don't have fails to compile.
   */
  readonly name: keyof ChatMessageSoundSwitches;
  readonly title: string;
  readonly icon: IconName;
  readonly tone: CorvaneSettingsIconTone;
  readonly iconFilled?: boolean;
  readonly testId: string;
}

/**
 * The order here is the order on the screen.
 */
const rows: readonly SwitchRow[] = [
  {
    name: 'incomingSoundEnabled',
    title: '接收消息提示音',
    icon: 'bell',
    tone: 'blue',
    iconFilled: true,
    testId: 'incomingMessageSoundSwitch',
  },
  {
    name: 'sentSoundEnabled',
    title: '发送消息提示音',
    icon: 'send',
    tone: 'green',
    iconFilled: true,
    testId: 'sentMessageSoundSwitch',
  },
  {
    name: 'incomingVibrationEnabled',
    title: 'App 内新消息振动',
    icon: 'bellRinging',
    tone: 'orange',
    testId: 'incomingMessageVibrationSwitch',
  },
];

/** Which messages may be heard and felt while the app is in use. */
export function ChatMessageSoundSettingsGroup() {
  // The notifier is for writing, the value below for drawing. The switch holds no state of its own
  // here: it shows what the provider says. A rejected set is caught in the handler, or it would
  // become an unhandled rejection.
  const preferences = useProviders().notifier(chatMessageSoundPreferencesProvider);
  const switches = useValue(chatMessageSoundPreferencesProvider);
  return (
    <CorvaneSettingsGroup>
      {rows.map(({ name, title, icon, tone, iconFilled, testId }) => (
        <CorvaneSwitch
          key={name}
          leading={<CorvaneSettingsIcon icon={icon} tone={tone} filled={iconFilled} />}
          title={title}
          value={switches[name]}
          onChanged={(enabled) =>
            void preferences.set(name, enabled).catch(() => CorvaneToast.info('设置保存失败，请重试'))
          }
          testId={testId}
        />
      ))}
    </CorvaneSettingsGroup>
  );
}
