using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

/// <summary>
/// Base class of the modes in which players fight for their guild. The result window shows points in place of gold and
/// experience.
/// </summary>
internal abstract class WarMode : StageMode
{
    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.guild;

    /// <summary>Name of the scene that opens after the battle.</summary>
    public virtual string Home => KQ_Constant.m_strSceneTown;

    /// <summary>The war to which this mode belongs. It is only played while this war is open.</summary>
    protected abstract KQ_GuildWarState War { get; }

    public override bool ShowsStars => false;

    /// <summary>
    /// Whether bonus events raise the number of strengthening stones that the mode pays. They don't while the other war
    /// is open.
    /// </summary>
    public bool AllowsStoneBonus =>
        KQ_AccountCtrl.a_eWarState == War || KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Nothing;

    public override bool OwnsBonusLabel(KQ_HotTimeType ePlace) =>
        ePlace == KQ_HotTimeType.Guild && KQ_AccountCtrl.a_eWarState == War;

    /// <summary>
    /// Shows the buttons of the result window. "Again" is hidden in this mode, because the player has not paid for
    /// another battle. If it is ever shown, it only leaves the stage.
    /// </summary>
    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.ShowNextButtons(vWindow, vStage, bHasNext);

        var vRetry = vWindow.GetSuccessUI(Success.btt_retry_stage)?.Get<Button>();
        if (vRetry != null)
        {
            vRetry.Clicked.Clear();
            vRetry.Clicked.Add(new Callback(vWindow, nameof(vWindow.OnFinishGuildTerritory)));
        }
    }

    public override void ShowPause(KQ_ResultCtrl vWindow) =>
        vWindow.Hide(vWindow.LevelRow, KQ_ResultCtrl.eLabelGroups.plunder_notice);

    /// <summary>
    /// Leaves the stage, either for the scene that the player has selected or for the mode's <see cref="Home"/>.
    /// </summary>
    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        var onReported = KeepsSelectedScene(vLoader.OrNull()?.a_strTargetScene)
            ? new Callback(vWindow, nameof(vWindow.OnTerritoryToScene), vLoader)
            : new Callback(vWindow, nameof(vWindow.OnRetryGuildTerritory));
        base.Leave(vWindow, vLoader, bWon, onReported);
    }

    /// <summary>
    /// Returns whether the player goes to this scene after the battle. If not, they go to the mode's
    /// <see cref="Home"/>.
    /// </summary>
    protected virtual bool KeepsSelectedScene(string? strScene) =>
        strScene is KQ_Constant.m_strSceneShop or KQ_Constant.m_strSceneInven or "ui_scene_skill";

    /// <summary>Adds the strengthening stones that the service pays for this battle to a part of the window.</summary>
    /// <param name="iTimes">How many times the mode's normal reward is paid.</param>
    protected void AddStones(KQ_ResultCtrl vWindow, SceneObject? vParent, int iTimes = 1)
    {
        if (Stones.Promised(Type, iTimes) is { } vStones)
            vWindow.AddStones(vStones, KQ_Constant.m_strMaterialItemSmall, vParent);
    }
}
