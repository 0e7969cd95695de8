namespace Orvane.Game;

// Fights between two players, their end, and the search for the next arena match from the result window.
public partial class KQ_PlayUI
{
    /// <summary>
    /// True while the result window searches for another arena match. The stage goes on although its room is closed.
    /// </summary>
    private bool m_bArenaWaitRetry;

    private KQ_StageCtrl? m_vArenaStageCtrl;

    /// <summary>Whether the player has won.</summary>
    [NotContent]
    public bool a_bPvpWinFlag { get; set; }

    public ArenaMatching Matching => field ??= new(ShowArenaMatching, ArenaStart);

    /// <summary>Returns the opponent, or null while a live opponent has not arrived.</summary>
    public KQ_CharacterCtrl? GetArenaReadyChar(long lMyID) =>
        a_bUseNET
            ? m_dicCHARs.Values.FirstOrDefault(vChar => vChar.Exists() && vChar.a_lUnitID != lMyID)
            : m_vCharacterBOTs?.FirstOrDefault(vBot => vBot.Exists());

    /// <summary>Searches for another arena match from the result window.</summary>
    /// <param name="btTYPE">How it is paid: <see cref="ArenaMatching.KeyFee"/> or OdinFee.</param>
    public void RetryArena(KQ_StageCtrl vStageCtrl, byte btTYPE)
    {
        m_vArenaStageCtrl = vStageCtrl;
        m_bArenaWaitRetry = true;
        Start(Matching.CheckArenaFee(btTYPE));
    }

    public override void ArenaMatchResult(CS_PVP_ACK vMSG) => Matching.ArenaMatchResult(vMSG);

    public void ArenaStart() => m_vArenaStageCtrl.OrNull()?.LoadStage(KQ_ResMGR.a_inst.a_iCurrentStageID);

    /// <summary>Ends the fight when one of the players has given up.</summary>
    public void OnCC_ARENAGIVEUP(CC_ARENAGIVEUP vMSG)
    {
        bool bOpponentGaveUp = vMSG.m_lUnitID != m_vMainChar.OrNull()?.m_lUnitID;
        EndDuel(bWin: bOpponentGaveUp, this);
    }

    /// <summary>Ends a fight between two players. Only the first call decides who has won.</summary>
    public void EndDuel(bool bWin, KQ_OBJBase vSource) => (Mode as OneOnOneMode)?.Decide(bWin, vSource);

    /// <summary>Shows in the result window whether a search is running.</summary>
    private void ShowArenaMatching(bool bWaiting)
    {
        var vWindow = a_vResultUI.OrNull();
        if (!bWaiting)
        {
            vWindow?.DestroyWaitUI();
            return;
        }

        vWindow?.SetSuccessiveWin(false);
        vWindow?.ShowWaiting();
    }
}

// The panel of fights between two players.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Shows the opponent's rating, and whether the opponent is a copy or a connected player.</summary>
    public SceneObject? m_vBotGradeObject;

    public Label? m_vArenaBotGrade,
        m_vArenaMatchingState;

    /// <summary>The opponent's health.</summary>
    public KQ_RealTimeGaugeCtrl? m_vRealTimeGaugeCtrl;

    /// <summary>[0] exit button, [1] question whether to give up. One of them is shown.</summary>
    public SceneObject[] m_vBackButtonObj = [];

    /// <summary>True while the panel asks whether the player wants to give up.</summary>
    internal bool AsksToGiveUp => m_vBackButtonObj.Length == 2 && m_vBackButtonObj[1].Active;

    /// <summary>Shows the opponent's rating, and whether they are a connected player or a copy.</summary>
    public void InitArenaSetting(KQ_CoreLevelData? vRating)
    {
        // Every opponent has a rating, unless the data of their hero is incomplete.
        if (vRating == null)
            return;

        // The hero collects no gold or items in the arena.
        ShowGainResourceLabel(false);

        m_vBotGradeObject.OrNull()?.SetActive(true);
        DungeonMenu.ShowRating(m_vArenaBotGrade, vRating);

        // Only a match against a connected player uses the connection to a room.
        bool bIsLive = KQ_UIBase.a_bCanUseNET;
        string strKindKey = bIsLive ? "text_key_ui_arena_matching_live" : "text_key_ui_arena_matching_ai";
        ResetFormatKEY(m_vArenaMatchingState, strKindKey);
    }

    public void ResetRealtimeGauge(KQ_CharacterCtrl? vCHAR)
    {
        if (vCHAR.Exists())
            m_vRealTimeGaugeCtrl.OrNull()?.ResetTargetINFO(vCHAR);
    }

    /// <summary>Changes between the exit button and the question whether to give up.</summary>
    public void OnClickArenaBackButton() => Array.ForEach(m_vBackButtonObj, vOBJ => vOBJ.SetActive(!vOBJ.Active));

    /// <summary>
    /// Gives up. Against a connected player, the fight ends when the room server has sent the message back to both.
    /// </summary>
    [Irreversible]
    public void OnExitArenaScene()
    {
        if (KQ_UIBase.a_bCanUseNET)
            Stage.OrNull()?.a_vMainChar.OrNull()?.SendCC_ARENAGIVEUP();
        else
            Stage.OrNull()?.EndDuel(bWin: false, this);
    }
}
