namespace Orvane.Game;

/// <summary>
/// A fight of two. Its outcome is shown by <see cref="ArenaResultView"/> in place of the ordinary window's groups.
/// </summary>
internal abstract class OneOnOneMode : StageMode
{
    private (string Name, string Face)? m_vOpponent;

    /// <summary>Name and face of the player and of his opponent, who may have left by now.</summary>
    public (string Name, string Face)[] Duellists => [Describe(Play.a_vMainChar), Opponent];

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.melee_stage;

    public override bool RecordsClears => false;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.arena;

    public override bool HasOtherPlayers => true;

    public override bool IsPvp => true;

    public override bool OffersRetryAfterDefeat => true;

    public override bool HasRevivalCountdown => false;

    /// <summary>The verdict is on its way or on show; nothing that happens in the room can change it.</summary>
    private bool IsDecided => KQ_UIBase.a_bLockAction || Play.ShowsOutcome;

    private (string Name, string Face) Opponent => m_vOpponent ?? Describe(Play.GetArenaReadyChar(Account.a_lSerialNO));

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
        var vOpponent = Play.GetBotChar(0).OrNull();
        Play.KeepInView(vOpponent);
        if (vOpponent != null)
            vPanel.InitArenaSetting(vOpponent.a_vCharacterDB?.a_vAverageRating);
    }

    public override void OnHeroPlaced() => LookFromPlace();

    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (!vChar.Exists() || Play.a_vGamePanel.OrNull() is not { } vPanel)
            return;

        Play.KeepInView(vChar);
        vPanel.ResetBotUI(vChar, 0);
        vPanel.InitArenaSetting(vChar.a_vCharacterDB?.a_vAverageRating);
    }

    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is CC_ARENAGIVEUP vGivenUp)
            Play.OnCC_ARENAGIVEUP(vGivenUp);
    }

    public override void OnLeaving(long lUserID) => Decide(true, Play);

    public void OnDeath(KQ_UnitBase vChar) => Decide(vChar != Play.a_vMainChar, vChar);

    public override void OnRoomLost()
    {
        if (!IsDecided)
            Play.ReShowDisableResultWindow();

        Play.Start(Play.Unconnect());
    }

    public bool End(bool bFallen)
    {
        var bWon = Play.a_bPvpWinFlag;
        if (bFallen || !bWon)
            Play.m_vCutScene.OrNull()?.Execute();

        // A copy would go on striking at one who has given up.
        Play.GetBotChar(0).OrNull()?.a_eRelationType = KQ_RelationType.alliance;
        return bWon;
    }

    public override void ShowOutcome(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageResult eResult,
        bool bSuccess
    ) => vWindow.ResetDuelResult(bSuccess, bPause: !Play.ShowsOutcome);

    public override void Leave(KQ_ResultCtrl vWindow, KQ_SceneLoader? vLoader, bool bWon, Callback? onLeft) =>
        LeaveAtOnce(vWindow, vLoader);

    /// <summary>The first word counts. It also ends the wait before the fight, and a pause.</summary>
    public void Decide(bool bWin, KQ_OBJBase vSource)
    {
        if (IsDecided)
            return;

        Play.DestroyUI(Play.m_vArenaReadyPopupUI);
        Play.m_vArenaReadyPopupUI = null;
        Play.RemoveResultWindow();
        Play.KeepInView(null);

        // In a room the stick's last direction would hold the winner against his turn to the camera.
        Play.a_vNetstick.ResetUseNET(false);
        (Play.a_bPvpWinFlag, m_vOpponent) = (bWin, Opponent);
        KQ_PlayUI.Level.DoTRIGGER(KQ_TriggerType.endpvp, vSource);
    }

    private static (string, string) Describe(KQ_CharacterCtrl? vChar) =>
        (vChar.OrNull()?.a_strNickName ?? "", vChar.OrNull()?.a_vCharacterDB?.a_strUIIcon ?? "");
}
