using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

/// <summary>
/// Base class of the dungeons that one hero plays without other players. A run costs a dungeon key, and brings a reward
/// of its own instead of gold and experience.
/// </summary>
internal abstract class DungeonMode : StageMode
{
    /// <summary>Mission condition that counts how often the player starts this kind of dungeon.</summary>
    public virtual KQ_MissionConditionType? StartCondition => null;

    public override bool ShowsStars => false;

    public override bool HidesResultForRewards => true;

    public override bool ReportsRunAtEnd => true;

    /// <summary>Sprite that the result window shows when there is no reward to list.</summary>
    protected virtual string EmblemSprite => KQ_ResourceData.GetIconKeyData(Price);

    /// <summary>Button of the result window that leads to another run.</summary>
    protected virtual Success RetryButton => Success.btt_retry_kaya;

    /// <summary>Rate for a run that starts from the result window. See <see cref="DungeonMenu.PayAndEnter"/>.</summary>
    public virtual int RetryRate => 1;

    /// <summary>How the chat tells other players where the hero has won a rare item.</summary>
    public virtual SHOW_ACTION_TYPE ShowOffAction => SHOW_ACTION_TYPE.Pick;

    /// <summary>
    /// True only after a victory. The service draws the items when the run starts, so the other result windows must not
    /// reveal them.
    /// </summary>
    public override bool ShowsItems(KQ_StageResult eResult) => eResult < KQ_StageResult.Count;

    /// <summary>These modes have no stars, so all victories look the same.</summary>
    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.Hide(KQ_ResultCtrl.Gains, vWindow.LevelRow, vWindow.m_vBottomLine, vWindow.m_vDecoBack);

        // These parts show the best grade, and the factor by which a grade multiplies the reward.
        vWindow.Hide(Success.perfect, Success.magnification);

        // [0] is the picture for a victory without stars.
        vWindow.Show(vWindow.m_vSuccessFailTitle.At(0));
        vWindow.ShowRetryButton(RetryButton);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        vWindow.ShowRetryButton(RetryButton);
    }

    public override void ShowDeath(KQ_ResultCtrl vWindow)
    {
        base.ShowDeath(vWindow);
        vWindow.Hide(KQ_ResultCtrl.Gains, vWindow.LevelRow);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        vWindow.Hide(KQ_ResultCtrl.Gains, vWindow.LevelRow, vWindow.m_vDecoBack);
        ShowLeaveWarning(vWindow);
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared) =>
        vWindow.AddPveRewardITEM();

    /// <summary>Lists in the result window what a victory has brought.</summary>
    public virtual void ShowVictoryRewards(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero) { }

    public override IEnumerator SubmitEarnings(
        KQ_StageData vRow,
        KQ_CharacterDB vHero,
        bool bWon,
        Callback? onFinish
    ) => Account.DoAPI_PVE_STAGE_RESULT(vRow.a_iID, bWon, onFinish);

    /// <summary>Counts a victory for the missions. Called when the service has confirmed the victory.</summary>
    public virtual void OnCleared(KQ_StageData vRow) { }

    /// <summary>Called before the stage loads for a run that the player has started from the result window.</summary>
    public virtual void OnRetry(KQ_StageData vRow) { }

    /// <summary>Warns the player that leaving now loses the price of the run.</summary>
    protected void ShowLeaveWarning(KQ_ResultCtrl vWindow) => vWindow.ShowNote("text_key_dungeon_stake", EmblemSprite);

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft)
    {
        // The player enters dungeons from the town, so the exit leads there and not to the world map.
        if (vLoader.Exists() && vLoader.a_strTargetScene == KQ_Constant.m_strSceneStage)
            vLoader.a_strTargetScene = KQ_Constant.m_strSceneTown;

        base.Leave(vWindow, vLoader, bWon, onLeft);
    }
}
