import { ClipboardCheck } from 'lucide-react';
import { useState } from 'react';
import type { QuestScope } from '../../backend/functions/quests';
import { useFollowedCharacter } from '../../player/followed-character';
import { Notice } from '../../ui/notice';
import { SegmentedControl } from '../../ui/segmented-control';
import { AvailableQuests } from './available-quests';
import { CompletionHistory, ContributionHistory } from './quest-histories';

const QUEST_SCREENS = [
  { value: 'available', label: 'Available' },
  { value: 'submitted', label: 'Submitted' },
  { value: 'coop', label: 'Co-op' },
] as const;

type QuestView = (typeof QUEST_SCREENS)[number]['value'];

/** The guild's quests, for the followed character. */
export function QuestsPage() {
  const character = useFollowedCharacter();
  if (!character) {
    return (
      <Notice icon={<ClipboardCheck className="size-5" />} title="No guild to quest for">
        Follow a character in an active guild from the menu.
      </Notice>
    );
  }
  const { guildId, characterId, characterName } = character;
  return (
    <CharacterQuests
      key={`${guildId} ${characterId}`}
      scope={{ guildId, characterId }}
      characterName={characterName}
    />
  );
}

type CharacterQuestsProps = { scope: QuestScope; characterName: string };

export function CharacterQuests({ scope, characterName }: CharacterQuestsProps) {
  const [view, setView] = useState<QuestView>('available');
  return (
    <div className="flex flex-col gap-4">
      <SegmentedControl
        label="Quest views"
        value={view}
        options={QUEST_SCREENS}
        onChange={setView}
      />
      {view === 'available' && <AvailableQuests scope={scope} characterName={characterName} />}
      {view === 'submitted' && <CompletionHistory {...scope} />}
      {view === 'coop' && <ContributionHistory {...scope} />}
    </div>
  );
}
