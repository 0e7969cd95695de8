namespace Orvane.Game;

/// <summary>A fight of two. Its outcome is shown by <see cref="ArenaResultView"/> in place of the ordinary window's groups.</summary>
internal abstract class FightOfTwoMode : StageMode
{
    public override IMAGE_TYPE? Icon => IMAGE_TYPE.melee_stage;

    public override bool RecordsClears => false;

    public override KQ_ContentsMoveNPCType Keeper => KQ_ContentsMoveNPCType.arena;

    public override bool MeetsPlayers => true;

    public override bool TeamsMeet => true;

    public override bool RetriesDefeat => true;

    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        base.Open(vPanel);
        if (Play.a_bUseNET)
        {
            Play.m_vArenaReadyPopupUI = Play.AddDynamicUI(KQ_Constant.m_strArenaReadyPopupUI, Play.m_vPopupUIs);
            return;
        }

        Play.AddDynamicUI(KQ_Constant.m_strArenaSpawnPopupUI, Play.m_vPopupUIs);
        Play.ResetAutoNavBOT();
        var vOpponent = Play.GetBotChar(0).OrNone();
        Play.KeepInView(vOpponent);
        if (vOpponent != null)
            vPanel.InitArenaSetting(vOpponent.a_vCharacterDB?.a_vAverageRating);
    }

    public override void OnIntroduced(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (!vChar.Exists() || Play.a_vGamePanel.OrNone() is not { } vPanel)
            return;

        vPanel.ResetBotUI(vChar, 0);
        vPanel.InitArenaSetting(vChar.a_vCharacterDB?.a_vAverageRating);
        vPanel.ShowTeams(Play.a_vMainChar!.m_btTEAM, vChar.m_btTEAM);
    }

    public override void OnLeaving(long lUserID) => Play.EndDuel(true, Play);

    public override void OnRoomLost()
    {
        if (!Play.IsDuelOver)
            Play.ReShowDisableResultWindow();

        Play.Start(Play.Unconnect());
    }

    public override bool End(bool bFallen)
    {
        var bWon = Play.a_bPvpWinFlag;
        if (bFallen || !bWon)
            Play.m_vCutScene.OrNone()?.Execute();

        // A copy would go on striking at one who has given up.
        Play.GetBotChar(0).OrNone()?.a_eRelationType = KQ_RelationType.alliance;
        return bWon;
    }

    public override void ShowOutcome(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bSuccess) =>
        vWindow.ResetDuelResult(bSuccess, bPause: !Play.ShowsOutcome);
}

[ModeOf(KQ_StageType.arena)]
internal sealed class ArenaMode : FightOfTwoMode
{
    public override string TitleKey => "text_key_ui_arena";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.arena_key;

    public override KQ_ResourceType Price => KQ_ResourceType.arena_key;

    public override bool Pauses => false;

    public override KQ_StageDB NewRecord() => new KQ_ArenaDB();

    public override bool BringsBots => true;

    public override bool OpensDark => true;

    public override void OnPlaceTaken() => Play.Start(Play.OffBattleFieldStartScreen());

    // The window of a match asks for the verdict by itself.
    public override IEnumerator Settle(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) => Play.ShowsOutcome
        ? Only(onFinish)
        : Account.DoAPI_1VS1ARENA_REULT(Account.a_lSerialNO, vHero.a_lSerialNO, vHero.a_iArenaSerialNo, btWIN: 0, onFinish);

    public override void ShowOutcome(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bSuccess) =>
        vWindow.ResetArenaResult(Play.a_vMainChar, bSuccess);
}

[ModeOf(KQ_StageType.duel)]
internal sealed class DuelMode : FightOfTwoMode
{
    public override KQ_StageDB NewRecord() => new KQ_DuelDB();

    public override bool BringsBots => true;
}

[ModeOf(KQ_StageType.realtimeduel)]
internal sealed class LiveDuelMode : FightOfTwoMode
{
    public override KQ_StageDB NewRecord() => new KQ_RTDuelDB();

    /// <summary>In the arena the service says who has won; a duel has nobody to ask.</summary>
    public override bool IsLostWithRoom => true;
}
