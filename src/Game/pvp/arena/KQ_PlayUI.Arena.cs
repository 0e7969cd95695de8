namespace Orvane.Game;

// A fight of two, its end, and the search for the next from its result window.
public partial class KQ_PlayUI
{
    /// <summary>The arena is waiting to try its match again, and runs its frames without a room.</summary>
    private bool m_bArenaWaitRetry;

    private KQ_StageCtrl? m_vArenaStageCtrl;

    [NotContent]
    public bool a_bPvpWinFlag { get; set; }

    public ArenaMatching Matching => field ??= new(ShowArenaMatching, ArenaStart);

    public KQ_CharacterCtrl? GetArenaReadyChar(long lMyID) =>
        a_bUseNET
            ? m_dicCHARs.Values.FirstOrDefault(vChar => vChar.Exists() && vChar.a_lUnitID != lMyID)
            : m_vCharacterBOTs?.FirstOrDefault(vBot => vBot.Exists());

    public void KeepInView(KQ_CharacterCtrl? vOpponent) => m_vCamera3D.OrNull()?.a_vRival = vOpponent;

    public void RetryArena(KQ_StageCtrl vStageCtrl, byte btTYPE)
    {
        (m_vArenaStageCtrl, m_bArenaWaitRetry) = (vStageCtrl, true);
        Start(Matching.CheckArenaFee(btTYPE));
    }

    public override void ArenaMatchResult(CS_PVP_ACK vMSG) => Matching.ArenaMatchResult(vMSG);

    public void ArenaStart() => m_vArenaStageCtrl.OrNull()?.LoadStage(KQ_ResMGR.a_inst.a_iCurrentStageID);

    public void OnCC_ARENAGIVEUP(CC_ARENAGIVEUP vMSG) =>
        EndDuel(vMSG.m_lUnitID != m_vMainChar.OrNull()?.m_lUnitID, this);

    public void EndDuel(bool bWin, KQ_OBJBase vSource) => (Mode as OneOnOneMode)?.Decide(bWin, vSource);

    private void ShowArenaMatching(bool bWaiting)
    {
        if (bWaiting)
        {
            a_vResultUI.OrNull()?.SetSuccessiveWin(false);
            a_vResultUI.OrNull()?.ShowWaiting();
        }
        else
        {
            a_vResultUI.OrNull()?.DestroyWaitUI();
        }
    }
}

// The arena's controls in the stage's panel.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Carries the opponent's rating and says who plays him.</summary>
    public SceneObject? m_vBotGradeObject;

    public Label? m_vArenaBotGrade,
        m_vArenaMatchingState;

    /// <summary>The opponent's life.</summary>
    public KQ_RealTimeGaugeCtrl? m_vRealTimeGaugeCtrl;

    /// <summary>The exit button and the question whether to give up; one of them is shown.</summary>
    public SceneObject[] m_vBackButtonObj = [];

    /// <summary>The question is open.</summary>
    internal bool AsksToGiveUp => m_vBackButtonObj is [_, { Active: true }];

    public void InitArenaSetting(KQ_CoreLevelData? vRating)
    {
        if (vRating == null)
            return;

        ShowGainResourceLabel(false);
        m_vBotGradeObject.OrNull()?.SetActive(true);
        DungeonMenu.ShowRating(m_vArenaBotGrade, vRating);
        ResetFormatKEY(
            m_vArenaMatchingState,
            KQ_UIBase.a_bCanUseNET ? "text_key_ui_arena_matching_live" : "text_key_ui_arena_matching_ai"
        );
    }

    public void ResetRealtimeGauge(KQ_CharacterCtrl? vCHAR)
    {
        if (vCHAR.Exists())
            m_vRealTimeGaugeCtrl.OrNull()?.ResetTargetINFO(vCHAR);
    }

    public void OnClickArenaBackButton() => Array.ForEach(m_vBackButtonObj, vOBJ => vOBJ.SetActive(!vOBJ.Active));

    /// <summary>A live surrender counts when it comes back from the room.</summary>
    [Irreversible]
    public void OnExitArenaScene()
    {
        if (KQ_UIBase.a_bCanUseNET)
            Stage.OrNull()?.a_vMainChar.OrNull()?.SendCC_ARENAGIVEUP();
        else
            Stage.OrNull()?.EndDuel(false, this);
    }
}
