namespace Orvane.Game;

/// <summary>The banner that announces a buff of a free fight, or tells who got it. It closes itself.</summary>
public class KQ_FreeFightNoticeCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="ObjectKind"/>.</summary>
    public SceneObject?[]? m_vObjects;

    public Label? m_vPreTitleText;

    /// <summary>Who got it, and what it does.</summary>
    public Label?[]? m_vOnBuffTexts;

    /// <summary>By <see cref="ObjectKind"/>.</summary>
    public SceneObject?[]? m_vSounds;

    [Needed]
    public KQ_IconCtrl m_vIcon = null!;

    private KQ_NoticeType m_eNoticeType;

    // The buff that the player himself has got.
    private KQ_BuffData? m_vOwnBuff;
    private bool OnBetting;

    public enum ObjectKind
    {
        pre_set,
        on_buff_set,
    }

    private static KQ_GamePanelCtrl? Panel => Stage.OrNull()?.a_vGamePanel;

    public void PreBuffNotice(CS_MELEENOTICE_ACK vMSG)
    {
        m_eNoticeType = vMSG.btType == 0 ? KQ_NoticeType.pre_card : KQ_NoticeType.pre_king;
        if (m_eNoticeType == KQ_NoticeType.pre_king)
        {
            Show(ObjectKind.pre_set, IMAGE_TYPE.melee_king);
            ResetFormatKEY(m_vPreTitleText, "text_key_ui_king_buff_notice", vMSG.iSecond);
            Panel.OrNull()?.OnMeleeBuffIcon(m_eNoticeType, vMSG.lValue, null, vMSG);
        }
        else if (BuffOf(unchecked((int)vMSG.lValue)) is { } vCard)
        {
            Show(ObjectKind.pre_set, vCard.a_eImageType);
            ResetFormatKEY(
                m_vPreTitleText,
                "text_key_ui_betting_buff_notice",
                vMSG.iSecond,
                new LocalizedText(vCard.a_strNameKEY ?? "")
            );
            OnBetting = true;
        }
        else
        {
            NoticeClose();
        }
    }

    public void OnBuffNotice(CS_MELEEBUFF_ACK vMSG)
    {
        // The bets are over even if the winner is not to be seen here.
        Panel.OrNull()?.ResetBuffBettingData(false);
        if (
            Stage.OrNull() is not { } vStage
            || vStage.FindCHAR(vMSG.lAccountNo).OrNull() is not { } vChar
            || BuffOf(vMSG.iBuffID) is not { } vBuff
            || !vBuff.GetOptions().Any()
            || !vStage.OnFreeFightBuff(vMSG)
        )
        {
            NoticeClose();
            return;
        }

        m_eNoticeType = vBuff.a_eBuffType switch
        {
            KQ_BuffData.Type.MeleeKing => KQ_NoticeType.on_king,
            KQ_BuffData.Type.MeleeNormal or KQ_BuffData.Type.MeleeSpecial => KQ_NoticeType.on_card,
            _ => KQ_NoticeType.None,
        };
        m_vOwnBuff = vChar == vStage.a_vMainChar && m_eNoticeType != KQ_NoticeType.None ? vBuff : null;
        Show(ObjectKind.on_buff_set, vBuff.a_eImageType);
        ResetFormatKEY(m_vOnBuffTexts.At(0), "text_key_ui_buff_apply_target", ColourTags.Escape(vChar.m_strNickName));
        ResetFormatKEY(
            m_vOnBuffTexts.At(1),
            "text_key_ui_buff_apply_notice",
            new LocalizedText(vBuff.a_strMsgKey ?? "")
        );
        Panel.OrNull()?.OnMeleeBuffIcon(m_eNoticeType, vMSG.lAccountNo, vMSG, null);
        vChar.OnMeleeBuffEffext(vBuff.a_eBuffType);
    }

    public void NoticeClose()
    {
        if (Owner.IsPendingDestroy)
            return;

        OptionMessage();
        if (OnBetting)
            Panel.OrNull()?.ResetBuffBettingData(true);

        Stage.OrNull()?.FreeFightNoticeClose();
    }

    public void OptionMessage()
    {
        if (m_vOwnBuff != null && Stage.OrNull() is { } vStage)
        {
            vStage
                .AddPopup<KQ_BuffOptionMessageCtrl>(KQ_Constant.m_strBuffOptionMessageCtrl)
                .OrNull()
                ?.ResetCTRL(m_vOwnBuff, vStage.m_vPopupUIs);
        }
    }

    private static KQ_BuffData? BuffOf(int iBuffID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);

    private void Show(ObjectKind eKind, IMAGE_TYPE eImage)
    {
        m_vObjects.ShowOnly((int)eKind);
        m_vSounds.ShowOnly((int)eKind);
        m_vIcon.SetMeleeBuffImage(eImage);
    }
}
