namespace Orvane.Game;

/// <summary>
/// The account and the current screen. All files of this project can use these names without the class name.
/// </summary>
internal static class GameContext
{
    public static KQ_AccountCtrl Account => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;

    /// <summary>The current screen, if it is a stage.</summary>
    public static KQ_PlayUI? Stage => KQ_UIBase.a_vCurrentUI.OrNull() as KQ_PlayUI;

    /// <summary>The current screen, if it is the town.</summary>
    public static KQ_SquareUI? Town => KQ_UIBase.a_vCurrentUI.OrNull() as KQ_SquareUI;
}
