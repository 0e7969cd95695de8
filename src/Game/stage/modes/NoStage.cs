namespace Orvane.Game;

/// <summary>The town and the menus, for whoever asks a screen for its mode.</summary>
[ModeOf(KQ_StageType.count)]
internal sealed class NoStage : StageMode
{
    public override KQ_StageDB? NewRecord() => null;
}
