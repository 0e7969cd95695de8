namespace Orvane.Game;

/// <summary>
/// Banner in a free fight that announces a buff, or says who has got it. There are two kinds: cards, on which players
/// can bet, and the king buff for the best player. The banner closes itself.
/// </summary>
public class KQ_FreeFightNoticeCtrl : KQ_SimpleComp
{
    /// <summary>Parts of the banner, by <see cref="ObjectKind"/>.</summary>
    public SceneObject?[]? m_vObjects;

    public Label? m_vPreTitleText;

    /// <summary>[0] who has got the buff, [1] what it does.</summary>
    public Label?[]? m_vOnBuffTexts;

    /// <summary>Sounds, by <see cref="ObjectKind"/>.</summary>
    public SceneObject?[]? m_vSounds;

    [Needed]
    public KQ_IconCtrl m_vIcon = null!;

    private KQ_NoticeType m_eNoticeType;

    /// <summary>The buff if the player's own hero has got it, otherwise null.</summary>
    private KQ_BuffData? m_vOwnBuff;

    /// <summary>True if players can bet on the announced buff when the banner closes.</summary>
    private bool OnBetting;

    /// <summary>Parts of the banner: for an announcement, and for a buff that somebody has got.</summary>
    public enum ObjectKind
    {
        pre_set,
        on_buff_set,
    }

    private static KQ_GamePanelCtrl? Panel => Stage.OrNull()?.a_vGamePanel;

    /// <summary>Announces a buff: a card on which players can bet, or the king buff for the best player.</summary>
    public void PreBuffNotice(CS_MELEENOTICE_ACK vMSG)
    {
        bool bIsCard = vMSG.btType == 0;
        if (bIsCard)
            AnnounceCard(iBuffID: unchecked((int)vMSG.lValue), vMSG.iSecond);
        else
            AnnounceKing(lPlayerID: vMSG.lValue, vMSG);
    }

    /// <summary>Announces a card: a buff that one of the players will get.</summary>
    /// <param name="iSeconds">Seconds until a player gets the buff.</param>
    private void AnnounceCard(int iBuffID, int iSeconds)
    {
        m_eNoticeType = KQ_NoticeType.pre_card;
        var vCard = FindBuff(iBuffID);
        if (vCard == null)
        {
            NoticeClose();
            return;
        }

        var vCardName = new LocalizedText(vCard.a_strNameKEY ?? "");
        ShowPart(ObjectKind.pre_set, vCard.a_eImageType);
        ResetFormatKEY(m_vPreTitleText, "text_key_ui_betting_buff_notice", iSeconds, vCardName);
        Panel.OrNull()?.ShowBettingCard(vCardName);

        // With this flag, NoticeClose lets the players bet on who gets the card.
        OnBetting = true;
    }

    /// <param name="lPlayerID">The best player, who will get the king buff.</param>
    private void AnnounceKing(long lPlayerID, CS_MELEENOTICE_ACK vMSG)
    {
        m_eNoticeType = KQ_NoticeType.pre_king;
        ShowPart(ObjectKind.pre_set, IMAGE_TYPE.melee_king);
        ResetFormatKEY(m_vPreTitleText, "text_key_ui_king_buff_notice", vMSG.iSecond);
        Panel.OrNull()?.OnMeleeBuffIcon(m_eNoticeType, lPlayerID, vBuff: null, vNotice: vMSG);
    }

    /// <summary>Gives a player the buff that they have won, and says so.</summary>
    public void OnBuffNotice(CS_MELEEBUFF_ACK vMSG)
    {
        // The betting is over, even if the winner has already left the room.
        Panel.OrNull()?.ResetBuffBettingData(OnBetting: false);

        var vStage = Stage.OrNull();
        var vChar = vStage?.FindCHAR(vMSG.lAccountNo).OrNull();
        var vBuff = FindBuff(vMSG.iBuffID);
        bool bHasEffect = vBuff?.GetOptions().Any() == true;
        if (vStage == null || vChar == null || vBuff == null || !bHasEffect)
        {
            NoticeClose();
            return;
        }

        bool bIsApplied = vStage.OnFreeFightBuff(vMSG);
        if (bIsApplied)
            AnnounceBuff(vMSG, vBuff, vChar, bIsOwnHero: vChar == vStage.a_vMainChar);
        else
            NoticeClose();
    }

    private void AnnounceBuff(CS_MELEEBUFF_ACK vMSG, KQ_BuffData vBuff, KQ_CharacterCtrl vChar, bool bIsOwnHero)
    {
        m_eNoticeType = NoticeOf(vBuff);
        ShowGivenBuff(vBuff, vChar.m_strNickName);
        Panel.OrNull()?.OnMeleeBuffIcon(m_eNoticeType, vMSG.lAccountNo, vBuff: vMSG, vNotice: null);
        vChar.OnMeleeBuffEffext(vBuff.a_eBuffType);

        // The player's own buff is explained when the banner closes.
        bool bIsExplained = bIsOwnHero && m_eNoticeType != KQ_NoticeType.None;
        m_vOwnBuff = bIsExplained ? vBuff : null;
    }

    /// <summary>Shows on the banner who has got a buff, and what the buff does.</summary>
    private void ShowGivenBuff(KQ_BuffData vBuff, string strPlayer)
    {
        ShowPart(ObjectKind.on_buff_set, vBuff.a_eImageType);
        var vEffect = new LocalizedText(vBuff.a_strMsgKey ?? "");
        ResetFormatKEY(m_vOnBuffTexts.At(0), "text_key_ui_buff_apply_target", ColourTags.Escape(strPlayer));
        ResetFormatKEY(m_vOnBuffTexts.At(1), "text_key_ui_buff_apply_notice", vEffect);
    }

    /// <summary>Returns the notice for a buff that somebody has got.</summary>
    private static KQ_NoticeType NoticeOf(KQ_BuffData vBuff) =>
        vBuff.a_eBuffType switch
        {
            KQ_BuffData.Type.MeleeKing => KQ_NoticeType.on_king,
            KQ_BuffData.Type.MeleeNormal or KQ_BuffData.Type.MeleeSpecial => KQ_NoticeType.on_card,
            _ => KQ_NoticeType.None,
        };

    /// <summary>Closes the banner. After the announcement of a card, the betting begins.</summary>
    public void NoticeClose()
    {
        if (Owner.IsPendingDestroy)
            return;

        OptionMessage();
        if (OnBetting)
            Panel.OrNull()?.ResetBuffBettingData(OnBetting: true);

        Stage.OrNull()?.FreeFightNoticeClose();
    }

    /// <summary>Explains the buff if the player's own hero has got it.</summary>
    public void OptionMessage()
    {
        var vStage = Stage.OrNull();
        if (m_vOwnBuff == null || vStage == null)
            return;

        var vMessage = vStage.AddPopup<KQ_BuffOptionMessageCtrl>(KQ_Constant.m_strBuffOptionMessageCtrl).OrNull();
        vMessage?.ResetCTRL(m_vOwnBuff, vStage.m_vPopupUIs);
    }

    private static KQ_BuffData? FindBuff(int iBuffID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);

    /// <summary>Shows a part of the banner with the picture of a buff, and plays its sound.</summary>
    private void ShowPart(ObjectKind eKind, IMAGE_TYPE eImage)
    {
        m_vObjects.ShowOnly((int)eKind);
        m_vSounds.ShowOnly((int)eKind);
        m_vIcon.SetMeleeBuffImage(eImage);
    }
}
