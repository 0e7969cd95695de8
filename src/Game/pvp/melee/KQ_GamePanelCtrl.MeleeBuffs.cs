namespace Orvane.Game;

/// <summary>
/// Notices about buffs in a free fight. "pre" announces a buff, and "on" says who has got it. Players can bet on cards.
/// The king buff is for the best player.
/// </summary>
public enum KQ_NoticeType
{
    None,
    pre_card,
    pre_king,
    on_card,
    on_king,
}

// The buffs of the players in a free fight, and the betting on the next card.
public partial class KQ_GamePanelCtrl
{
    // Indices of m_vMeleeBuffParents.
    private const int OwnIcons = 0;
    private const int PlayerRows = 1;

    /// <summary>Reasons why a bet was refused, by result code from 1.</summary>
    private static readonly string[] m_vBettingErrorKEYs =
    [
        "text_key_ui_betting_error_notice_00",
        "text_key_ui_betting_error_notice_01",
        "text_key_ui_betting_error_notice_02",
    ];

    /// <summary>[0] parent of announced buffs for the player, [1] parent of the rows of players with buffs.</summary>
    public SceneObject?[]? m_vMeleeBuffParents;

    /// <summary>Contains the betting.</summary>
    public SceneObject? m_vMeleeBettingRoot;

    /// <summary>Says why a bet was refused.</summary>
    public LocalizedLabel? m_vMeleeBettingReference;

    /// <summary>Labels, by <see cref="KQ_MeleeBettingLabelType"/>.</summary>
    public Label?[]? m_vMeleeBettingLabels;

    /// <summary>Enters the draw with a ticket.</summary>
    public Button? m_vBetButton;

    /// <summary>Title of the betting, which names the card.</summary>
    public Label? m_vBettingCard;

    /// <summary>Moves the title of the betting into view.</summary>
    public Tween? m_vBettingTitleTP;

    /// <summary>Icons of announced buffs for the player, by buff id.</summary>
    private readonly Dictionary<int, KQ_FreeFightBuffIconCtrl> m_dicMyFreeFightBuffIconCtrl = [];

    /// <summary>Rows of players with buffs, by unit id.</summary>
    private readonly Dictionary<long, KQ_BuffPlayerCtrl> m_dicUserFreeFightBuffPlay = [];

    /// <summary>Number of players who have bet on the next card.</summary>
    private int m_iBettingCounting;

    public enum KQ_MeleeBettingLabelType
    {
        betting_ticket_count,
        betting_counting,
    }

    private Label? TicketLabel => m_vMeleeBettingLabels.At((int)KQ_MeleeBettingLabelType.betting_ticket_count);

    /// <summary>
    /// Shows the icon of a buff that a player has got. The best player gets the king buff, and sees its icon also while
    /// it is only announced.
    /// </summary>
    /// <param name="eType">Kind of notice. A "card" is a buff on which the players could bet.</param>
    /// <param name="vBuff">The buff that has been given, or null for an announcement.</param>
    /// <param name="vNotice">The announcement, or null for a buff that has been given.</param>
    public void OnMeleeBuffIcon(KQ_NoticeType eType, long lUnitID, CS_MELEEBUFF_ACK? vBuff, CS_MELEENOTICE_ACK? vNotice)
    {
        bool bIsGiven = eType is KQ_NoticeType.on_card or KQ_NoticeType.on_king;
        bool bPlayerIsNextKing = eType == KQ_NoticeType.pre_king && lUnitID == Account.a_lSerialNO;
        if (bIsGiven && vBuff != null)
            MeleeEntranceBuffIcon(lUnitID, vBuff.iBuffID, vBuff.iDuration);
        else if (bPlayerIsNextKing && vNotice != null)
            ShowAnnouncedKingBuff(vNotice.iSecond);
    }

    /// <param name="iSeconds">Seconds until the player gets the buff.</param>
    private void ShowAnnouncedKingBuff(int iSeconds)
    {
        var vKingBuff = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_BuffData>(KQ_ChartType.Buff)
            .FirstOrDefault(vRow => vRow.a_eBuffType == KQ_BuffData.Type.MeleeKing);
        if (vKingBuff != null)
            MyMeleeBuffICON(vKingBuff.a_iID, iSeconds);
    }

    /// <summary>Shows the icon of a buff that the player will get after some seconds.</summary>
    public void MyMeleeBuffICON(int iBuffID, int iSecondsUntilBuff)
    {
        var vIcon = m_dicMyFreeFightBuffIconCtrl.GetValueOrDefault(iBuffID).OrNull() ?? AddOwnIcon();
        if (!vIcon.Exists())
            return;

        m_dicMyFreeFightBuffIconCtrl[iBuffID] = vIcon;

        // "bOnBuff" is false because the player does not have the buff yet.
        bool bIsShown = vIcon.ResetCTRL(Account.a_lSerialNO, iBuffID, iSecondsUntilBuff, bOnBuff: false);
        if (!bIsShown)
            RemoveMeleeBuffICON(Account.a_lSerialNO, iBuffID, bOnBuff: false);
    }

    private KQ_FreeFightBuffIconCtrl? AddOwnIcon() =>
        Stage
            .OrNull()
            ?.AddItem<KQ_FreeFightBuffIconCtrl>(KQ_Constant.m_strFreeFightBuffIcon, m_vMeleeBuffParents.At(OwnIcons));

    /// <summary>Adds a buff to the row of a player. Creates the row if the player had no buff.</summary>
    public void UserMeleeBuffICON(long lUnitID, int iBuffID, float fDuration)
    {
        var vOldRow = m_dicUserFreeFightBuffPlay.GetValueOrDefault(lUnitID).OrNull();
        var vRow = vOldRow
            ?? Stage
                .OrNull()
                ?.AddItem<KQ_BuffPlayerCtrl>(KQ_Constant.m_strBuffPlayer, m_vMeleeBuffParents.At(PlayerRows));
        if (!vRow.Exists())
            return;

        m_dicUserFreeFightBuffPlay[lUnitID] = vRow;

        // The text and the effect of a row belong to its first buff. Later buffs only add an icon.
        bool bIsShown = vOldRow.Exists()
            ? vRow.SetBuffIcon(iBuffID, fDuration)
            : vRow.ResetCTRL(lUnitID, iBuffID, fDuration);

        // A buff that the tables do not have would leave an empty row behind.
        if (!bIsShown && vRow.a_iBuffIconCount == 0)
            RemoveMeleeBuffPlayer(lUnitID);
    }

    /// <summary>Shows a buff of a player, if they are still in the room.</summary>
    public void MeleeEntranceBuffIcon(long lUnitID, int iBuffID, float fDuration)
    {
        if (Stage.OrNull()?.FindCHAR(lUnitID).Exists() == true)
            UserMeleeBuffICON(lUnitID, iBuffID, fDuration);
    }

    /// <summary>Removes the icon of a buff that has ended.</summary>
    /// <param name="bOnBuff">True for a buff that the player had, false for an announced one.</param>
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

    /// <summary>Shows the name of the card on which players can bet next.</summary>
    public void ShowBettingCard(LocalizedText vCardName) =>
        ResetFormatKEY(m_vBettingCard, "text_key_melee_betting", vCardName);

    /// <summary>Opens or closes the betting.</summary>
    public void ResetBuffBettingData(bool OnBetting)
    {
        m_vMeleeBettingRoot.OrNull()?.SetActive(OnBetting);
        if (!OnBetting)
            return;

        ShowBettingError(strKEY: null);
        ShowBetCount(0);
        m_vBettingTitleTP.OrNull()?.Restart();
    }

    /// <summary>Bets on the next card.</summary>
    public void OnMeleeBuffBetting() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_MELEEBETTING_REQ();

    /// <summary>Counts a player's bet. If it was the player's own, shows the remaining tickets or the error.</summary>
    public void MeleeBuffBettingResult(CS_MELEEBETTING_ACK vMSG)
    {
        bool bIsOwnBet = vMSG.lAccountNo == Account.a_lSerialNO;
        bool bIsAccepted = vMSG.nResult == 0;
        if (bIsAccepted)
        {
            if (bIsOwnBet)
                Account.a_lFreeFightBuffTicket = vMSG.iTicketCount;

            ShowBetCount(m_iBettingCounting + 1);
            return;
        }

        string? strErrorKey = m_vBettingErrorKEYs.ElementAtOrDefault(vMSG.nResult - 1);
        if (bIsOwnBet && strErrorKey != null)
            ShowBettingError(strErrorKey);
    }

    /// <summary>Shows how many players have bet, and how many tickets the player has.</summary>
    private void ShowBetCount(int iCount)
    {
        m_iBettingCounting = iCount;

        // Without a ticket, the button looks disabled, but still says why.
        m_vBetButton.OrNull()?.Restyle(Account.a_lFreeFightBuffTicket > 0 ? "primary" : "barred");
        m_vBetButton.OrNull()?.Shortcut = Key.N;

        ResetFormatKEY(TicketLabel, "text_key_format_count", Account.a_lFreeFightBuffTicket);
        ResetFormatKEY(
            m_vMeleeBettingLabels.At((int)KQ_MeleeBettingLabelType.betting_counting),
            "text_key_format_persons",
            iCount
        );
    }

    /// <summary>Shows an error in place of the tickets, or the tickets again if there is none.</summary>
    private void ShowBettingError(string? strKEY)
    {
        TicketLabel.OrNull()?.Owner.SetActive(strKEY == null);
        m_vMeleeBettingReference.OrNull()?.Owner.SetActive(strKEY != null);
        if (strKEY != null)
            ResetLocalizeKEY(m_vMeleeBettingReference, strKEY);
    }
}
