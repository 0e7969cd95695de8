using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Game;

// Mercenary points, and the messages between a mercenary's client and the client of the player who has hired them, the
// "host". A mercenary is the hero of a connected player, controlled by the AI of this player's client.
public partial class KQ_PlayUI
{
    /// <summary>Value for the points label that shows 0 without a highlight.</summary>
    private const int NoPointsYet = -100;

    /// <summary>The part of <see cref="a_iMercenaryPoint"/> that the service has already received.</summary>
    private int m_iSavedMercenaryPoint;

    /// <summary>
    /// The player's role in this stage: Selection as a mercenary, Command with hired mercenaries, otherwise None.
    /// </summary>
    public KQ_MercenaryKindType a_eMercenaryKindType { get; private set; } = None;

    /// <summary>Points that each hired mercenary has earned for this player, by unit id.</summary>
    public Dictionary<long, int> a_dicCommandPoint { get; } = [];

    /// <summary>
    /// By unit id of each mercenary: true while this player commands them, false after their player has taken them
    /// back.
    /// </summary>
    public Dictionary<long, bool> a_dicIsCommanded { get; } = [];

    /// <summary>Points that the player's hero has earned as a mercenary in this stage.</summary>
    public int a_iSelectionPoint { get; private set; }

    /// <summary>Points that the player has earned in this stage, in their role.</summary>
    public int a_iMercenaryPoint =>
        a_eMercenaryKindType switch
        {
            Selection => a_iSelectionPoint,
            Command => a_dicCommandPoint.Values.Sum(),
            _ => 0,
        };

    /// <summary>
    /// What the bosses of this stage are worth in the player's role, or null if they bring no points.
    /// </summary>
    private KQ_MercenaryExpData? PointRow =>
        KQ_MercenaryExpData.GetMercenaryExpData(a_eMercenaryKindType, StageRow?.a_iID ?? 0);

    /// <summary>Returns the index of the current boss, which decides about the mercenary points.</summary>
    public int MercenaryRealtimeRaidPhaseCheck() => m_iRaidStep;

    /// <summary>
    /// Counts a hit on a boss, if it was done by the player's mercenary or by the player as a mercenary.
    /// </summary>
    public void MercenaryDamageCheck(CS_DEFEND_ACK vMSG, KQ_UnitBase vAttack)
    {
        if (a_eMercenaryKindType == Command && vMSG.m_lAttackHost != Account.a_lSerialNO)
            CommandStageCheck(vMSG.m_lAttackHost);
        else if (a_eMercenaryKindType == Selection && vMSG.m_lAttackHost == Account.a_lSerialNO)
            SelectionStageCheck();
    }

    /// <summary>Sends a command to a mercenary, or a mercenary's state to the player who has hired them.</summary>
    /// <param name="lTargetID">Unit id of the receiving player.</param>
    /// <param name="bMercenarySkill">Whether the mercenary uses skills.</param>
    /// <param name="bReply">True for a command, to which the mercenary's client replies.</param>
    /// <param name="bComeBackPlayer">Whether the mercenary's player has taken the hero back.</param>
    public void SendCC_MERCENARY_SKILL_STATE(
        long lTargetID,
        bool bMercenarySkill,
        bool bReply,
        byte btNotifyType,
        bool bComeBackPlayer
    )
    {
        if (!m_vMainChar.Exists())
            return;

        RoomSession?.SendCS_BROADCASTING(
            lTargetID,
            new CC_MERCENARYSTATE
            {
                lUnitID = m_vMainChar.m_lUnitID,
                lTargetID = lTargetID,
                bMercenarySKILL = bMercenarySkill,
                bReply = bReply,
                btNotifyType = btNotifyType,
                bComeBackPlayer = bComeBackPlayer,
            }
        );
    }

    /// <summary>
    /// Handles a command from the player who has hired this hero, or shows the state that a mercenary has sent.
    /// </summary>
    public void OnCC_MERCENARY_SKILL_STATE(CC_MERCENARYSTATE vMSG)
    {
        var vMain = m_vMainChar.OrNull();
        var vPanel = a_vGamePanel.OrNull();
        if (vMain == null || vPanel == null || vMSG.lTargetID != vMain.m_lUnitID)
            return;

        // The mercenary's player has taken the hero back.
        if (vMSG.bComeBackPlayer && a_dicIsCommanded.ContainsKey(vMSG.lUnitID))
            a_dicIsCommanded[vMSG.lUnitID] = false;

        // Only commands ask for a reply.
        bool bIsCommand = vMSG.bReply;
        if (bIsCommand)
            FollowCommand(vMain, vMSG);
        else
            ShowMercenaryState(vPanel, vMSG);
    }

    /// <summary>Shows whether a hired mercenary uses skills, or that their player has taken them back.</summary>
    private void ShowMercenaryState(KQ_GamePanelCtrl vPanel, CC_MERCENARYSTATE vState)
    {
        long lMercenaryID = vState.lUnitID;
        bool bWasHired = a_dicIsCommanded.TryGetValue(lMercenaryID, out bool bIsStillCommanded);
        if (!bWasHired)
            return;

        // Notify updates the player list, and SetMercenaryState the party slots. Only one of them has the mercenary,
        // depending on the mode, and the other ignores the call.
        bool bIsTakenBack = !bIsStillCommanded;
        vPanel.Notify(
            KQ_NotifyType.Update,
            lMercenaryID,
            vState.lTargetID,
            vState.bMercenarySKILL,
            bComeBackPlayer: bIsTakenBack
        );
        vPanel.SetMercenaryState(lMercenaryID, vState.bMercenarySKILL, bComeBack: bIsTakenBack);
    }

    /// <summary>
    /// Ends the hero's work as a mercenary in this stage. The hero stays registered and can be hired for other stages.
    /// </summary>
    public void CancelMercenary()
    {
        // The player can now hire mercenaries in this stage, and their points count from 0.
        a_eMercenaryKindType = None;
        m_iSavedMercenaryPoint = 0;
        a_vGamePanel.OrNull()?.a_vMercenaryPointLabel.OrNull()?.Owner.SetActive(false);
        ShowMessage(Localization.Get("text_key_ui_mercenary_stop_notice"));
    }

    /// <summary>Saves the mercenary points that the service has not received yet, and then runs the callback.</summary>
    public IEnumerator SetMercenaryPoint(Callback? onFinish)
    {
        var vRow = PointRow;
        int iUnsavedPoints = a_iMercenaryPoint - m_iSavedMercenaryPoint;
        if (vRow != null && iUnsavedPoints > 0)
        {
            // Who has earned the points: all hired mercenaries, or the player as a mercenary.
            int iEarners = a_eMercenaryKindType == Command ? a_dicCommandPoint.Count : 1;

            // A failed call is repeated with the same points, so they must not be in the next one, too.
            m_iSavedMercenaryPoint += iUnsavedPoints;
            yield return Start(
                Account.DoAPI_SAVE_MERCENARY_POINT(
                    a_eMercenaryKindType,
                    iUnsavedPoints,
                    iEarners,
                    iBossIndex: MercenaryRealtimeRaidPhaseCheck(),
                    vRow.a_iStageID
                )
            );
        }

        ExecDelegate(onFinish);
    }

    /// <summary>
    /// Ends the run with the result window when the player who has hired this hero has left the stage.
    /// </summary>
    protected override void OnHostGone()
    {
        bool bIsLeaving = a_vResultUI.OrNull()?.a_bCountsDownToExit == true;
        if (Mode.IsOver || bIsLeaving)
            return;

        StopMainChar();
        CloseResultWindow();
        ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: false, bDieUI: false);
        a_vResultUI.OrNull()?.ResetHeadline(HostGoneKey);

        // The camera moves until the hero stands beside the window.
        m_vCutScene.OrNull()?.Execute();
    }

    /// <summary>Follows a command about the use of skills, if it comes from the hero's host, and confirms it.</summary>
    private void FollowCommand(KQ_CharacterCtrl vMain, CC_MERCENARYSTATE vCommand)
    {
        if (vMain.a_vMercenaryHost.OrNull()?.m_lUnitID != vCommand.lUnitID)
            return;

        vMain.a_bUseMercenarySKILL = vCommand.bMercenarySKILL;
        SendCC_MERCENARY_SKILL_STATE(
            lTargetID: vCommand.lUnitID,
            vCommand.bMercenarySKILL,
            bReply: false,
            vCommand.btNotifyType,
            bComeBackPlayer: false
        );
    }

    /// <summary>Adds the points for a hit on the current boss that the player's hero has done as a mercenary.</summary>
    private void SelectionStageCheck()
    {
        int iGain = PointRow?.GainOfHit(a_iSelectionPoint, MercenaryRealtimeRaidPhaseCheck()) ?? 0;
        if (iGain <= 0)
            return;

        a_iSelectionPoint += iGain;
        ShowMercenaryPoint();
    }

    /// <summary>Adds the points for a hit on the current boss by a mercenary whom the player commands.</summary>
    private void CommandStageCheck(long lMercenaryID)
    {
        bool bIsCommanded = a_dicIsCommanded.GetValueOrDefault(lMercenaryID);
        if (!bIsCommanded)
            return;

        // GainOfHit returns 0 if the mercenary has already got the points for this boss.
        int iEarned = a_dicCommandPoint[lMercenaryID];
        int iGain = PointRow?.GainOfHit(iEarned, iBossIndex: MercenaryRealtimeRaidPhaseCheck()) ?? 0;
        if (iGain <= 0)
            return;

        a_dicCommandPoint[lMercenaryID] = iEarned + iGain;
        ShowMercenaryPoint();
    }

    private void ShowMercenaryPoint()
    {
        string strFormatKey =
            a_eMercenaryKindType == Command
                ? "text_key_ui_ranking_command_point"
                : "text_key_ui_ranking_selection_point";
        int iShownPoints = a_iMercenaryPoint > 0 ? a_iMercenaryPoint : NoPointsYet;
        a_vGamePanel.OrNull()?.ResetMercenaryPoint(strFormatKey, iShownPoints);
    }

    /// <summary>
    /// Sets the player's role when they have been hired or have hired a mercenary, and shows their points. Does nothing
    /// if the player already has this role, because the label would go back to 0 with each further mercenary.
    /// </summary>
    private void SetMercenaryRole(KQ_MercenaryKindType eRole)
    {
        if (a_eMercenaryKindType == eRole)
            return;

        a_eMercenaryKindType = eRole;
        ShowMercenaryPoint();
    }
}
