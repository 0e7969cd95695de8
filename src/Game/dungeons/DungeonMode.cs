using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

/// <summary>A dungeon of one hero, paid for with a key: it brings a reward of its own, and neither gold nor experience.</summary>
internal abstract class DungeonMode : StageMode
{
    /// <summary>It is not begun with a full bag.</summary>
    public virtual bool BringsGear => false;

    /// <summary>The deed for which missions count a start.</summary>
    public virtual KQ_MissionConditionType? Attempt => null;

    public override bool PlaysStars => false;

    public override bool GivesWayToRewards => true;

    public override bool EndsRun => true;

    /// <summary>The mode's sign, for a window that has no reward to show.</summary>
    protected virtual string Emblem => KQ_ResourceData.GetIconKeyData(Price);

    /// <summary>The button for another run. It pays with the mode's key, and leads right into it.</summary>
    protected virtual Success Again => Success.btt_retry_kaya;

    /// <summary>What another run from the window chooses.</summary>
    public virtual int RateAgain => 1;

    /// <summary>Tells others how an item was won. All of them are dealt out as cards.</summary>
    public virtual SHOW_ACTION_TYPE Boast => SHOW_ACTION_TYPE.Pick;

    /// <summary>What its start has promised is no secret any more.</summary>
    public override bool ShowsItems(KQ_StageResult eResult) => eResult < KQ_StageResult.Count;

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.Hide(
            KQ_ResultCtrl.Gains, vWindow.LevelRow, Success.perfect, Success.magnification, vWindow.m_vBottomLine, vWindow.m_vDecoBack);
        vWindow.Show(vWindow.m_vSuccessFailTitle.At(0));
        vWindow.OfferAgain(Again);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        vWindow.OfferAgain(Again);
    }

    public override void ShowFall(KQ_ResultCtrl vWindow)
    {
        base.ShowFall(vWindow);
        vWindow.Hide(KQ_ResultCtrl.Gains, vWindow.LevelRow);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.Hide(KQ_ResultCtrl.Gains, vWindow.LevelRow, vWindow.m_vDecoBack);
        ShowStake(vWindow);
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) => vWindow.AddPveRewardITEM();

    /// <summary>After a victory.</summary>
    public virtual void ShowPrizes(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero) { }

    public override IEnumerator Settle(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        Account.DoAPI_PVE_STAGE_RESULT(vRow.a_iID, bWon, onFinish);

    /// <summary>For what a clear counts.</summary>
    public virtual void OnCleared(KQ_StageData vRow) { }

    /// <summary>Another run begins right from the window.</summary>
    public virtual void OnAgain(KQ_StageData vRow) { }

    /// <summary>A paused dungeon has no rewards to list yet.</summary>
    protected void ShowStake(KQ_ResultCtrl vWindow) => vWindow.ShowNote("text_key_dungeon_stake", Emblem);

    /// <summary>Its door is in the town, and not on the world map.</summary>
    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        if (vLoader.OrNone() is { a_strTargetScene: KQ_Constant.m_strSceneStage })
            vLoader!.a_strTargetScene = KQ_Constant.m_strSceneTown;

        base.Leave(vWindow, vLoader, bWon, onLeft);
    }
}
