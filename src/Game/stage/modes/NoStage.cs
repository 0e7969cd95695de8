namespace Orvane.Game;

/// <summary>Mode of all screens that are not a stage, such as the town and the menus.</summary>
[ModeOf(KQ_StageType.count)]
internal sealed class NoStage : StageMode
{
    public override KQ_StageDB? NewRecord() => null;
}
