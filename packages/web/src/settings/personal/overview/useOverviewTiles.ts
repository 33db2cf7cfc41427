/*
 * Builds the tiles of the settings overview, each with a link and a line on its present state.
 * Calling the composable starts the loads without waiting for them, and the returned computed puts
 * the lines together from the stores and refs they fill. Until an answer arrives, a tile shows a
 * placeholder or what its store already holds.
 */
import { computed, ref } from 'vue'
import { useNotifications } from '@/notifications/useNotifications'
import { refreshWhisperState, whisperModel, whisperStateOf } from '@/pendro/voice/models/whisper'
import { settingsPath } from '@/router/settingsPages'
import { aiStatusOf } from '@/stores/pendro/aiStatus'
import { useOutlookAccountStore } from '@/stores/calendar/outlookAccount'
import { useSchedulesStore } from '@/stores/automation/schedules'
import { useSettingsStore } from '@/stores/settings'
import { useSettingsPendrosStore } from '@/stores/pendro/settingsPendros'
import { loadVoicePrefs, voicePrefs } from '@/stores/speech/voicePrefs'
import { knowHowLine, microsoftLine, schedulesLine, UNKNOWN } from './statusLines'

/**
 * Any dictation value other than the two checked first counts as Whisper on the device, and that
 * one is named only when the chosen model is ready.
 */
function voiceLine(): string {
  if (voicePrefs.dictation === 'server') return 'Diktat über den Server'
  if (voicePrefs.dictation === 'browser') return 'Diktat mit der Erkennung des Browsers'
  return whisperStateOf(whisperModel().id).status === 'ready'
    ? `Whisper „${whisperModel().label}“ auf dem Gerät`
    : 'Diktat: Whisper noch nicht geladen'
}

/** The way to the settings that are used most, each with how it stands there now. */
export function useOverviewTiles() {
  const settings = useSettingsStore()
  const outlook = useOutlookAccountStore()
  const pendros = useSettingsPendrosStore()
  const schedules = useSchedulesStore()
  const { unread, refreshCount } = useNotifications({ live: false, toasts: false })

  // None of these calls is awaited, so the tiles can be shown at once and one slow source doesn't
  // hold up the others.
  void settings.refreshHealth()
  void outlook.load()
  void pendros.load()
  void schedules.load()
  // An unread count of 0 can also mean that nothing was counted yet. This flag tells the two
  // apart: it turns true only when the refresh reports a known count, and until then a 0 shows as
  // the placeholder.
  const isCounted = ref(false)
  void refreshCount().then((isKnown) => (isCounted.value = isKnown))
  void loadVoicePrefs()
  void refreshWhisperState()

  return computed(() => [
    {
      to: settingsPath('ki'),
      icon: 'wand-magic-sparkles',
      title: 'KI & Modelle',
      status: aiStatusOf(settings.health).label,
    },
    {
      to: settingsPath('microsoft'),
      icon: 'envelope',
      title: 'Microsoft 365',
      status: microsoftLine(outlook.account, outlook.error),
    },
    { to: settingsPath('sprache'), icon: 'microphone', title: 'Sprache', status: voiceLine() },
    {
      to: settingsPath('pendro'),
      icon: 'graduation-cap',
      title: 'Fachwissen',
      status: knowHowLine(pendros.loaded, pendros.knowHow.filter(pendros.isOn).length),
    },
    {
      to: settingsPath('zeitplan'),
      icon: 'clock',
      title: 'Zeitplan',
      status: schedulesLine(schedules.loaded, schedules.items.filter(({ enabled }) => enabled).length),
    },
    {
      to: '/ereignisse',
      icon: 'bell',
      title: 'Ereignisse',
      status: unread.value > 0 ? `${unread.value} ungelesen` : isCounted.value ? 'nichts Neues' : UNKNOWN,
    },
  ])
}
