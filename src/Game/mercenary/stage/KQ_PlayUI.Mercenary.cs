using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Game;

// The points that a mercenary's boss hits earn him and his host, and the orders between the two.
public partial class KQ_PlayUI
{
    /// <summary>Shows the label of the mercenary points with 0, and without its highlight.</summary>
    private const int NoPointsYet = -100;

    private int m_iSavedMercenaryPoint;

    /// <summary>The player's part in a run with mercenaries.</summary>
    public KQ_MercenaryKindType a_eMercenaryKindType { get; private set; } = None;

    /// <summary>The points that each hired character has earned its host.</summary>
    public Dictionary<long, int> a_dicCommandPoint { get; } = [];

    /// <summary>Whether its hits still earn any.</summary>
    public Dictionary<long, bool> a_dicCommandCheck { get; } = [];

    public int a_iSelectionPoint { get; private set; }

    /// <summary>What the player's part has earned in this stage.</summary>
    public int a_iMercenaryPoint =>
        a_eMercenaryKindType switch
        {
            Selection => a_iSelectionPoint,
            Command => a_dicCommandPoint.Values.Sum(),
            _ => 0,
        };

    private KQ_MercenaryExpData? PointRow =>
        KQ_MercenaryExpData.GetMercenaryExpData(a_eMercenaryKindType, Row?.a_iID ?? 0);

    public int MercenaryRealtimeRaidPhaseCheck() => m_iRaidStep;

    /// <summary>For a hit on a boss.</summary>
    public void MercenaryDamageCheck(CS_DEFEND_ACK vMSG, KQ_UnitBase vAttack)
    {
        if (a_eMercenaryKindType == Command && vMSG.m_lAttackHost != Account.a_lSerialNO)
            CommandStageCheck(vMSG.m_lAttackHost);
        else if (a_eMercenaryKindType == Selection && vMSG.m_lAttackHost == Account.a_lSerialNO)
            SelectionStageCheck();
    }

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

    public void OnCC_MERCENARY_SKILL_STATE(CC_MERCENARYSTATE vMSG)
    {
        if (
            m_vMainChar.OrNull() is not { } vMain
            || a_vGamePanel.OrNull() is not { } vPanel
            || vMSG.lTargetID != vMain.m_lUnitID
        )
        {
            return;
        }

        if (vMSG.bComeBackPlayer && a_dicCommandCheck.ContainsKey(vMSG.lUnitID))
            a_dicCommandCheck[vMSG.lUnitID] = false;

        if (vMSG.bReply)
        {
            Obey(vMain, vMSG);
        }
        else if (!a_dicCommandCheck.TryGetValue(vMSG.lUnitID, out var bServes))
        {
            return;
        }
        else
        {
            // He stands in the list of players or in that of the party.
            vPanel.Notify(KQ_NotifyType.Update, vMSG.lUnitID, vMSG.lTargetID, vMSG.bMercenarySKILL, !bServes);
            vPanel.SetMercenaryState(vMSG.lUnitID, vMSG.bMercenarySKILL, !bServes);
        }
    }

    /// <summary>The registration stays; only this stage stops counting.</summary>
    public void CancelMercenary()
    {
        // He may hire others now, whose points count from 0.
        (a_eMercenaryKindType, m_iSavedMercenaryPoint) = (None, 0);
        a_vGamePanel.OrNull()?.a_vMercenaryPointLabel.OrNull()?.Owner.SetActive(false);
        ShowMessage(Localization.Get("text_key_ui_mercenary_stop_notice"));
    }

    /// <summary>Saves the points that have not been saved yet, and then runs the completion.</summary>
    public IEnumerator SetMercenaryPoint(Callback? onFinish)
    {
        if (PointRow is { } vRow && a_iMercenaryPoint - m_iSavedMercenaryPoint is > 0 and var iPoint)
        {
            m_iSavedMercenaryPoint += iPoint;
            var iRate = a_eMercenaryKindType == Command ? a_dicCommandPoint.Count : 1;
            var iBoss = MercenaryRealtimeRaidPhaseCheck();
            yield return Start(
                Account.DoAPI_SAVE_MERCENARY_POINT(a_eMercenaryKindType, iPoint, iRate, iBoss, vRow.a_iStageID)
            );
        }

        ExecDelegate(onFinish);
    }

    protected override void OnHostGone()
    {
        if (Mode.IsOver || a_vResultUI.OrNull() is { a_bCountsDownToExit: true })
            return;

        Retire();
        CloseResultWindow();
        ResetResultWindow(bNetworkFail: false, bSuccess: true, bPause: false, bDieUI: false);
        a_vResultUI.OrNull()?.ResetHeadline(HostGoneKey);
    }

    private void Obey(KQ_CharacterCtrl vMain, CC_MERCENARYSTATE vOrder)
    {
        if (vMain.a_vMercenaryHost.OrNull()?.m_lUnitID != vOrder.lUnitID)
            return;

        vMain.a_bUseMercenarySKILL = vOrder.bMercenarySKILL;
        SendCC_MERCENARY_SKILL_STATE(
            vOrder.lUnitID,
            vOrder.bMercenarySKILL,
            bReply: false,
            vOrder.btNotifyType,
            bComeBackPlayer: false
        );
    }

    private void SelectionStageCheck()
    {
        if (PointRow?.GainOfHit(a_iSelectionPoint, MercenaryRealtimeRaidPhaseCheck()) is not (> 0 and var iGain))
            return;

        a_iSelectionPoint += iGain;
        ShowMercenaryPoint();
    }

    private void CommandStageCheck(long lUserID)
    {
        if (
            !a_dicCommandCheck.GetValueOrDefault(lUserID)
            || PointRow?.GainOfHit(a_dicCommandPoint[lUserID], MercenaryRealtimeRaidPhaseCheck())
                is not (> 0 and var iGain)
        )
        {
            return;
        }

        a_dicCommandPoint[lUserID] += iGain;
        ShowMercenaryPoint();
    }

    private void ShowMercenaryPoint() =>
        a_vGamePanel
            .OrNull()
            ?.ResetMercenaryPoint(
                a_eMercenaryKindType == Command
                    ? "text_key_ui_ranking_command_point"
                    : "text_key_ui_ranking_selection_point",
                a_iMercenaryPoint > 0 ? a_iMercenaryPoint : NoPointsYet
            );

    /// <summary>The label is set only once, or every newcomer would put it back to 0.</summary>
    private void TakeRole(KQ_MercenaryKindType eRole)
    {
        if (a_eMercenaryKindType == eRole)
            return;

        a_eMercenaryKindType = eRole;
        ShowMercenaryPoint();
    }
}
