namespace Orvane.Game;

/// <summary>
/// Base class of the fights between two players: arena matches and duels. The result window shows
/// <see cref="ArenaResultView"/> in place of the normal result.
/// </summary>
internal abstract class OneOnOneMode : StageMode
{
    /// <summary>
    /// Name and face of the opponent, remembered at the end of the fight because they may leave then.
    /// </summary>
    private (string Name, string Face)? m_vOpponent;

    /// <summary>Name and face of the player and of the opponent.</summary>
    public (string Name, string Face)[] Duellists => [Describe(Play.a_vMainChar), Opponent];

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.melee_stage;

    public override bool RecordsClears => false;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.arena;

    public override bool HasOtherPlayers => true;

    public override bool IsPvp => true;

    public override bool OffersRetryAfterDefeat => true;

    public override bool HasRevivalCountdown => false;

    /// <summary>
    /// True once it is decided who has won. Nothing that happens in the room afterwards can change the result.
    /// </summary>
    private bool IsDecided => KQ_UIBase.a_bLockAction || Play.ShowsOutcome;

    private (string Name, string Face) Opponent => m_vOpponent ?? Describe(Play.GetArenaReadyChar(Account.a_lSerialNO));

    /// <summary>
    /// Shows the popup that opens the fight. Against a connected player, it waits for the opponent. A copy is already
    /// in the stage.
    /// </summary>
    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        base.Open(vPanel);
        if (Play.a_bUseNET)
        {
            Play.m_vArenaReadyPopupUI = Play.AddDynamicUI(KQ_Constant.m_strArenaReadyPopupUI, Play.m_vPopupUIs);
            return;
        }

        Play.AddDynamicUI(KQ_Constant.m_strArenaSpawnPopupUI, Play.m_vPopupUIs);

        // During automatic play, the hero stays near the copy.
        Play.ResetAutoNavBOT();

        vPanel.InitArenaSetting(Play.GetBotChar(iIndex: 0).OrNull()?.a_vCharacterDB?.a_vAverageRating);
    }

    public override void OnHeroPlaced() => LookFromPlace();

    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is CC_ARENAGIVEUP vRecord)
            Play.OnCC_ARENAGIVEUP(vRecord);
    }

    /// <summary>The player wins if the opponent leaves.</summary>
    public override void OnLeaving(long lUserID) => Decide(bWin: true, Play);

    public void OnDeath(KQ_UnitBase vChar) => Decide(bWin: vChar != Play.a_vMainChar, vChar);

    /// <summary>Ends the fight if the connection to the room is lost before it is decided.</summary>
    public override void OnRoomLost()
    {
        if (!IsDecided)
            Play.ReShowDisableResultWindow();

        Play.Start(Play.Unconnect());
    }

    /// <summary>Plays the final cutscene if there is one to show, and returns whether the player has won.</summary>
    /// <param name="bFallen">Whether one of the heroes has died. Otherwise, one of them has given up.</param>
    public bool FinishFight(bool bFallen)
    {
        var bWon = Play.a_bPvpWinFlag;
        if (bFallen || !bWon)
            Play.m_vCutScene.OrNull()?.Execute();

        // A copy would continue to attack a player who has given up, so it changes to the player's side.
        Play.GetBotChar(iIndex: 0).OrNull()?.a_eRelationType = KQ_RelationType.alliance;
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

    /// <summary>Decides the fight and starts its end. Only the first call counts.</summary>
    /// <param name="vSource">What has ended the fight, such as the dead hero. The stage's script gets it.</param>
    public void Decide(bool bWin, KQ_OBJBase vSource)
    {
        if (IsDecided)
            return;

        CloseWindowsOfFight();

        // The winner now turns to the camera, so the joystick must not send other directions to the room.
        Play.a_vNetstick.ResetUseNET(false);

        // The opponent may leave before the result window shows their name and face.
        m_vOpponent = Opponent;
        Play.a_bPvpWinFlag = bWin;

        // The stage's script reacts to this by ending the fight. From then on, IsDecided is true.
        KQ_PlayUI.Level.DoTRIGGER(KQ_TriggerType.endpvp, vSource);
    }

    /// <summary>Closes the popup that starts the fight, and the pause menu.</summary>
    private void CloseWindowsOfFight()
    {
        Play.DestroyUI(Play.m_vArenaReadyPopupUI);
        Play.m_vArenaReadyPopupUI = null;
        Play.RemoveResultWindow();
    }

    private static (string, string) Describe(KQ_CharacterCtrl? vChar) =>
        (vChar.OrNull()?.a_strNickName ?? "", vChar.OrNull()?.a_vCharacterDB?.a_strUIIcon ?? "");
}
