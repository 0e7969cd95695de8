namespace Orvane.Game.Tests;

/// <summary>A screen that is shared with other players, like the town.</summary>
public sealed class NetworkedScreen : KQ_UIBase
{
    public override bool a_bUseNET => true;
}
