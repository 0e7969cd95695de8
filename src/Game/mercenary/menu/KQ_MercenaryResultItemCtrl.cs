namespace Orvane.Game;

/// <summary>One line of what something gives: a picture, a name and an amount.</summary>
public partial class KQ_MercenaryResultItemCtrl : KQ_SimpleComp
{
    public KQ_IconCtrl? m_vImageCtrl;
    public Label? m_vNAME;
    public Label? m_vVALUE;

    public void ResetBuff(int iBuffID, string? strOptionKEY, float fRate)
    {
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID) is { } vBuff)
            m_vImageCtrl.OrNull()?.SetImage(vBuff.a_eImageType);

        // The rate has a label of its own.
        m_vNAME
            .OrNull()
            ?.Text = Localization.Get(strOptionKEY).Replace("+{0}%", "").Replace("{0}%", "").Replace("  ", " ").Trim();
        ResetFormatKEY(m_vVALUE, "text_key_ui_format_val_rate", fRate);
    }

    /// <summary>The line that counts all stages wears the character's total grade.</summary>
    public void ResetDATA(KQ_StageType eType, int iCount)
    {
        if (eType == KQ_StageType.mercenary)
        {
            m_vImageCtrl.OrNull()?.SetMercenaryImage(TotalSelectionGrade() ?? KQ_MercenaryGradeType.Selection_1);
            Write("text_key_ui_mercenary_selection", iCount);
        }
        else
        {
            m_vImageCtrl.OrNull()?.SetStageImage(eType);
            Write(KQ_StageData.GetTitleKey(eType), iCount);
        }
    }

    public void ResetPoint(int iPoint)
    {
        m_vImageCtrl.OrNull()?.SetMercenaryImage(KQ_MercenaryGradeType.Selection_1);
        Write("text_key_ui_result_selection_point", iPoint);
    }

    public void ResetEXP(long lEXP) => Write(m_vImageCtrl.OrNull()?.SetExpImage()?.m_NAME, lEXP);

    public void ResetDATA(KQ_ResourceType eType, long lCount, int iShopID)
    {
        string? strExplain = null;
        m_vImageCtrl.OrNull()?.SetResourceImage(eType, iShopID, KQ_IconCtrl.m_iPlainPicture, ref strExplain);
        Write(
            KQ_ResourceData.GetData(eType)?.a_strNameKey ?? KQ_ShopMGR.a_inst.GetShopData(iShopID)?.a_strName,
            lCount
        );
    }

    private static KQ_MercenaryGradeType? TotalSelectionGrade()
    {
        const KQ_MercenaryKindType eKind = KQ_MercenaryKindType.Selection;
        var vHero = Account.GetCharacterDB();
        return vHero
            ?.a_vMercenaryTitleDatas.Find(vTitle => !vTitle.a_bWeek && vTitle.a_eKindType == eKind)
            ?.a_eGradeType
            ?? KQ_MercenaryGradeData
                .GetMercenaryGradeData(eKind, vHero?.a_vMercenaryData.a_iMercenaryPoint ?? 0)
                ?.a_eGrade;
    }

    private void Write(string? strNameKEY, long lCount)
    {
        ResetFormatKEY(m_vNAME, strNameKEY);
        ResetWealthK(m_vVALUE, lCount);
    }
}
