namespace Orvane.Game;

/// <summary>
/// Arena match against another player, or against a copy of another player's hero. The service decides who has won.
/// </summary>
[ModeOf(KQ_StageType.arena)]
internal sealed class ArenaMode : OneOnOneMode
{
    public override string TitleKey => "text_key_ui_arena";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.arena_key;

    public override KQ_ResourceType Price => KQ_ResourceType.arena_key;

    public override KQ_StageDB NewRecord() => new KQ_ArenaDB();

    public override bool BringsBots => true;

    public override void OnHeroPlaced()
    {
        base.OnHeroPlaced();
        Play.Start(Play.OffBattleFieldStartScreen());
    }

    /// <summary>Shows health and rating of a live opponent who has arrived.</summary>
    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        var vPanel = Play.a_vGamePanel.OrNull();
        if (!vChar.Exists() || vPanel == null)
            return;

        vPanel.ResetBotUI(vChar, iIndex: 0);
        vPanel.InitArenaSetting(vChar.a_vCharacterDB?.a_vAverageRating);
    }

    /// <summary>
    /// Reports a match that the player leaves as a defeat. When the result window is open, it has already asked the
    /// service for the result, so nothing is reported.
    /// </summary>
    public override IEnumerator SubmitEarnings(
        KQ_StageData vRow,
        KQ_CharacterDB vHero,
        bool bWon,
        Callback? onFinish
    ) =>
        Play.ShowsOutcome
            ? FinishAtOnce(onFinish)
            : Account.DoAPI_1VS1ARENA_REULT(
                Account.a_lSerialNO,
                vHero.a_lSerialNO,
                vHero.a_iArenaSerialNo,
                btWIN: 0,
                onFinish
            );

    /// <summary>Opens the result window, which then asks the service who has won.</summary>
    public override void ShowOutcome(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageResult eResult,
        bool bSuccess
    ) => vWindow.ResetArenaResult(Play.a_vMainChar, bSuccess);
}

/// <summary>Duel against a copy of another player's hero.</summary>
[ModeOf(KQ_StageType.duel)]
internal sealed class DuelMode : OneOnOneMode
{
    public override KQ_StageDB NewRecord() => new KQ_DuelDB();

    public override bool BringsBots => true;

    public override void Exit(KQ_ResultCtrl vWindow) => vWindow.ReturnTown();
}

/// <summary>Duel against a connected player.</summary>
[ModeOf(KQ_StageType.realtimeduel)]
internal sealed class LiveDuelMode : OneOnOneMode
{
    public override KQ_StageDB NewRecord() => new KQ_RTDuelDB();
}
