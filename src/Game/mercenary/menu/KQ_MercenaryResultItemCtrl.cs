namespace Orvane.Game;

/// <summary>Row with a picture, a name and an amount, such as a reward or the number of runs in a mode.</summary>
public partial class KQ_MercenaryResultItemCtrl : KQ_SimpleComp
{
    public KQ_IconCtrl? m_vImageCtrl;
    public Label? m_vNAME;
    public Label? m_vVALUE;

    /// <summary>Shows a buff and its rate.</summary>
    /// <param name="strOptionKEY">Text key of the buff's description, which contains the rate.</param>
    public void ResetBuff(int iBuffID, string? strOptionKEY, float fRate)
    {
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        if (vBuff != null)
            m_vImageCtrl.OrNull()?.SetImage(vBuff.a_eImageType);

        // The rate is cut out of the description, because it has its own label.
        string strDescription = Localization.Get(strOptionKEY);
        string strName = strDescription.Replace("+{0}%", "").Replace("{0}%", "").Replace("  ", " ").Trim();
        m_vNAME.OrNull()?.Text = strName;
        ResetFormatKEY(m_vVALUE, "text_key_ui_format_val_rate", fRate);
    }

    /// <summary>
    /// Shows how often the hero has been hired for a mode. The type "mercenary" stands for all modes together, and
    /// shows the hero's mercenary grade.
    /// </summary>
    public void ResetDATA(KQ_StageType eType, int iCount)
    {
        if (eType == KQ_StageType.mercenary)
        {
            m_vImageCtrl.OrNull()?.SetMercenaryImage(TotalSelectionGrade() ?? KQ_MercenaryGradeType.None);
            ShowAmount("text_key_ui_mercenary_selection", iCount);
        }
        else
        {
            m_vImageCtrl.OrNull()?.SetStageImage(eType);
            ShowAmount(KQ_StageData.GetTitleKey(eType), iCount);
        }
    }

    public void ResetPoint(int iPoint)
    {
        m_vImageCtrl.OrNull()?.SetMercenaryImage(KQ_MercenaryGradeType.Selection_1);
        ShowAmount("text_key_ui_result_selection_point", iPoint);
    }

    public void ResetEXP(long lEXP) => ShowAmount(m_vImageCtrl.OrNull()?.SetExpImage()?.m_NAME, lEXP);

    /// <summary>Shows an amount of a resource.</summary>
    /// <param name="iShopID">Shop entry that has the picture and name if the resource has none, or 0.</param>
    public void ResetDATA(KQ_ResourceType eType, long lCount, int iShopID)
    {
        m_vImageCtrl.OrNull()?.ShowResource(eType, iShopID);
        string? strNameKey = KQ_ResourceData.GetData(eType)?.a_strNameKey
            ?? KQ_ShopMGR.a_inst.GetShopData(iShopID)?.a_strName;
        ShowAmount(strNameKey, lCount);
    }

    /// <summary>
    /// Returns the grade that the hero's total rank as a mercenary has brought, or else the grade of their points.
    /// </summary>
    private static KQ_MercenaryGradeType? TotalSelectionGrade()
    {
        const KQ_MercenaryKindType eKind = KQ_MercenaryKindType.Selection;
        var vHero = Account.GetCharacterDB();
        var vTitle = vHero?.a_vMercenaryTitleDatas.Find(vOwned => !vOwned.a_bWeek && vOwned.a_eKindType == eKind);
        if (vTitle != null)
            return vTitle.a_eGradeType;

        int iPoints = vHero?.a_vMercenaryData.a_iMercenaryPoint ?? 0;
        return KQ_MercenaryGradeData.GetMercenaryGradeData(eKind, iPoints)?.a_eGrade;
    }

    private void ShowAmount(string? strNameKEY, long lCount)
    {
        ResetFormatKEY(m_vNAME, strNameKEY);
        ResetWealthK(m_vVALUE, lCount);
    }
}
