namespace Orvane.Game;

public enum KQ_NoticeType
{
    None,
    pre_card,
    pre_king,
    on_card,
    on_king,
}

// Who holds which buff of a free fight, and the bets on the next card.
public partial class KQ_GamePanelCtrl
{
    private const int OwnIcons = 0,
        PlayersRows = 1;

    private static readonly string[] m_vBettingErrorKEYs =
    [
        "text_key_ui_betting_error_notice_00",
        "text_key_ui_betting_error_notice_01",
        "text_key_ui_betting_error_notice_02",
    ];

    /// <summary>Of the buffs that are announced for the player, and of the rows of those who hold one.</summary>
    public SceneObject?[]? m_vMeleeBuffParents;

    public SceneObject? m_vMeleeBettingRoot;

    /// <summary>Why a bet was refused.</summary>
    public LocalizedLabel? m_vMeleeBettingReference;

    /// <summary>By <see cref="KQ_MeleeBettingLabelType"/>.</summary>
    public Label?[]? m_vMeleeBettingLabels;

    /// <summary>Slides the board's title in.</summary>
    public Tween? m_vBettingTitleTP;

    private readonly Dictionary<int, KQ_FreeFightBuffIconCtrl> m_dicMyFreeFightBuffIconCtrl = [];
    private readonly Dictionary<long, KQ_BuffPlayerCtrl> m_dicUserFreeFightBuffPlay = [];
    private int m_iBettingCounting;

    public enum KQ_MeleeBettingLabelType
    {
        betting_ticket_count,
        betting_counting,
    }

    private Label? TicketLabel => m_vMeleeBettingLabels.At((int)KQ_MeleeBettingLabelType.betting_ticket_count);

    public void OnMeleeBuffIcon(KQ_NoticeType eType, long lUnitID, CS_MELEEBUFF_ACK? vBuff, CS_MELEENOTICE_ACK? vNotice)
    {
        if (eType is KQ_NoticeType.on_card or KQ_NoticeType.on_king && vBuff != null)
        {
            MeleeEntranceBuffIcon(lUnitID, vBuff.iBuffID, vBuff.iDuration);
        }
        else if (
            eType == KQ_NoticeType.pre_king
            && vNotice != null
            && lUnitID == Account.a_lSerialNO
            && KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_BuffData>(KQ_ChartType.Buff)
                .FirstOrDefault(vRow => vRow.a_eBuffType == KQ_BuffData.Type.MeleeKing)
                is { } vKing
        )
        {
            MyMeleeBuffICON(vKing.a_iID, vNotice.iSecond);
        }
    }

    public void MyMeleeBuffICON(int iBuffID, int iDuration)
    {
        var vIcon = m_dicMyFreeFightBuffIconCtrl.GetValueOrDefault(iBuffID).OrNull()
            ?? Stage
                .OrNull()
                ?.AddItem<KQ_FreeFightBuffIconCtrl>(
                    KQ_Constant.m_strFreeFightBuffIcon,
                    m_vMeleeBuffParents.At(OwnIcons)
                );
        if (!vIcon.Exists())
            return;

        m_dicMyFreeFightBuffIconCtrl[iBuffID] = vIcon;
        if (!vIcon.ResetCTRL(Account.a_lSerialNO, iBuffID, iDuration, false))
            RemoveMeleeBuffICON(Account.a_lSerialNO, iBuffID, false);
    }

    public void UserMeleeBuffICON(long lUnitID, int iBuffID, float fDuration)
    {
        var vRow = m_dicUserFreeFightBuffPlay.GetValueOrDefault(lUnitID).OrNull()
            ?? Stage
                .OrNull()
                ?.AddItem<KQ_BuffPlayerCtrl>(KQ_Constant.m_strBuffPlayer, m_vMeleeBuffParents.At(PlayersRows));
        if (!vRow.Exists())
            return;

        m_dicUserFreeFightBuffPlay[lUnitID] = vRow;
        if (!vRow.ResetCTRL(lUnitID, iBuffID, fDuration) && vRow.a_iBuffIconCount == 0)
            RemoveMeleeBuffPlayer(lUnitID);
    }

    public void MeleeEntranceBuffIcon(long lUnitID, int iBuffID, float fDuration)
    {
        if (Stage.OrNull()?.FindCHAR(lUnitID).Exists() == true)
            UserMeleeBuffICON(lUnitID, iBuffID, fDuration);
    }

    public void RemoveMeleeBuffICON(long lUnitID, int iBuffID, bool bOnBuff)
    {
        if (bOnBuff || lUnitID != Account.a_lSerialNO)
            m_dicUserFreeFightBuffPlay.GetValueOrDefault(lUnitID).OrNull()?.RemoveICON(iBuffID);
        else if (m_dicMyFreeFightBuffIconCtrl.Remove(iBuffID, out var vIcon))
            vIcon.OrNull()?.Owner.Destroy();
    }

    public void RemoveMeleeBuffPlayer(long lUnitID)
    {
        if (m_dicUserFreeFightBuffPlay.Remove(lUnitID, out var vRow))
            vRow.OrNull()?.Owner.Destroy();
    }

    public void ResetBuffBettingData(bool OnBetting)
    {
        m_vMeleeBettingRoot.OrNull()?.SetActive(OnBetting);
        if (!OnBetting)
            return;

        ShowRefusal(null);
        ShowBets(0);
        m_vBettingTitleTP.OrNull()?.Restart();
    }

    public void OnMeleeBuffBetting() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_MELEEBETTING_REQ();

    public void MeleeBuffBettingResult(CS_MELEEBETTING_ACK vMSG)
    {
        var bOwn = vMSG.lAccountNo == Account.a_lSerialNO;
        if (vMSG.nResult == 0)
        {
            if (bOwn)
                Account.a_lFreeFightBuffTicket = vMSG.iTicketCount;

            ShowBets(m_iBettingCounting + 1);
        }
        else if (bOwn && m_vBettingErrorKEYs.ElementAtOrDefault(vMSG.nResult - 1) is { } strKEY)
        {
            ShowRefusal(strKEY);
        }
    }

    private void ShowBets(int iCount)
    {
        m_iBettingCounting = iCount;
        ResetFormatKEY(TicketLabel, "text_key_format_count", Account.a_lFreeFightBuffTicket);
        ResetFormatKEY(
            m_vMeleeBettingLabels.At((int)KQ_MeleeBettingLabelType.betting_counting),
            "text_key_format_persons",
            iCount
        );
    }

    // The refusal takes the place of the tickets.
    private void ShowRefusal(string? strKEY)
    {
        TicketLabel.OrNull()?.Owner.SetActive(strKEY == null);
        m_vMeleeBettingReference.OrNull()?.Owner.SetActive(strKEY != null);
        if (strKEY != null)
            ResetLocalizeKEY(m_vMeleeBettingReference, strKEY);
    }
}
