namespace Orvane.Game;

/// <summary>A fight of two. Its outcome is shown by <see cref="ArenaResultView"/> in place of the ordinary window's groups.</summary>
internal abstract class FightOfTwoMode : StageMode
{
    public override IMAGE_TYPE? Icon => IMAGE_TYPE.melee_stage;

    public override bool RecordsClears => false;

    public override KQ_ContentsMoveNPCType Keeper => KQ_ContentsMoveNPCType.arena;

    public override bool MeetsPlayers => true;

    public override bool TeamsMeet => true;

    public override bool RetriesDefeat => true;
}

[ModeOf(KQ_StageType.arena)]
internal sealed class ArenaMode : FightOfTwoMode
{
    public override string TitleKey => "text_key_ui_arena";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.arena_key;

    public override KQ_ResourceType Price => KQ_ResourceType.arena_key;

    public override bool Pauses => false;

    public override KQ_StageDB NewRecord() => new KQ_ArenaDB();
}

[ModeOf(KQ_StageType.duel)]
internal sealed class DuelMode : FightOfTwoMode
{
    public override KQ_StageDB NewRecord() => new KQ_DuelDB();
}

[ModeOf(KQ_StageType.realtimeduel)]
internal sealed class LiveDuelMode : FightOfTwoMode
{
    public override KQ_StageDB NewRecord() => new KQ_RTDuelDB();
}
