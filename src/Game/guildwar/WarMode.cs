using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

/// <summary>A battle for the guild: its points stand where an adventure has gold and experience.</summary>
internal abstract class WarMode : StageMode
{
    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.guild;

    /// <summary>The scene to which it leads back.</summary>
    public virtual string Home => KQ_Constant.m_strSceneTown;

    /// <summary>The days of the war that belong to it.</summary>
    protected abstract KQ_GuildWarState Days { get; }

    public override bool ShowsStars => false;

    /// <summary>On the days of the other one its stones are not raised.</summary>
    public bool RaisesStones =>
        KQ_AccountCtrl.a_eWarState == Days || KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Nothing;

    public override bool OwnsBonusLabel(KQ_HotTimeType ePlace) =>
        ePlace == KQ_HotTimeType.Guild && KQ_AccountCtrl.a_eWarState == Days;

    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.ShowNextButtons(vWindow, vStage, bHasNext);

        // It stays hidden, but must never lead into a second battle that nobody has joined.
        if (vWindow.GetSuccessUI(Success.btt_retry_stage)?.Get<Button>() is { } vRetry)
        {
            vRetry.Clicked.Clear();
            vRetry.Clicked.Add(new Callback(vWindow, nameof(vWindow.OnFinishGuildTerritory)));
        }
    }

    public override void ShowPause(KQ_ResultCtrl vWindow) =>
        vWindow.Hide(vWindow.LevelRow, KQ_ResultCtrl.eLabelGroups.plunder_notice);

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft) =>
        base.Leave(
            vWindow,
            vLoader,
            bWon,
            LeadsElsewhere(vLoader.OrNull()?.a_strTargetScene)
                ? new(vWindow, nameof(vWindow.OnTerritoryToScene), vLoader)
                : new(vWindow, nameof(vWindow.OnRetryGuildTerritory))
        );

    /// <summary>And not back to the guild's battles.</summary>
    protected virtual bool LeadsElsewhere(string? strScene) => strScene == KQ_Constant.m_strSceneShop;

    protected void ShowStones(KQ_ResultCtrl vWindow, int iTimes, SceneObject? vPlace)
    {
        if (Stones.Promised(Type, iTimes) is { } vStones)
            vWindow.AddStones(vStones, KQ_Constant.m_strMaterialItemSmall, vPlace);
    }
}
