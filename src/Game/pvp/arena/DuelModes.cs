namespace Orvane.Game;

/// <summary>A fight of two. Its outcome is shown by <see cref="ArenaResultView"/> in place of the ordinary window's groups.</summary>
internal abstract class FightOfTwoMode : StageMode
{
    public override bool MeetsPlayers => true;

    public override bool TeamsMeet => true;

    public override bool RetriesDefeat => true;
}

[ModeOf(KQ_StageType.arena)]
internal sealed class ArenaMode : FightOfTwoMode
{
    public override bool Pauses => false;
}

[ModeOf(KQ_StageType.duel)]
internal sealed class DuelMode : FightOfTwoMode;

[ModeOf(KQ_StageType.realtimeduel)]
internal sealed class LiveDuelMode : FightOfTwoMode;
