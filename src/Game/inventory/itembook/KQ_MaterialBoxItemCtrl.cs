namespace Orvane.Game;

/// <summary>A row that shows a resource with its picture, name and amount.</summary>
public partial class KQ_MaterialBoxItemCtrl : KQ_SimpleComp
{
    /// <summary>Parent of the picture.</summary>
    public SceneObject? m_vImageParent;

    /// <summary>Template of the picture.</summary>
    public SceneObject? m_vRewardImg;

    public Label? m_vName;
    public Label? m_vCount;
    public SceneObject? m_vNew;

    /// <summary>For halcons: how much of the price for the next upgrade the player has.</summary>
    public ProgressBar? m_vGaugeCtrl;

    /// <summary>For halcons: the best upgrade that the amount is enough for, such as "Rare › Hero".</summary>
    public Label? m_vUpgrade;

    /// <summary>From this amount on, resources are shown in thousands.</summary>
    private const int m_iShortenedFrom = 1_000_000;

    /// <summary>From this amount on, halcons are shown in thousands, because their row also shows the price.</summary>
    private const int HalconsShortenedFrom = 10_000;

    private KQ_IconCtrl? m_vIcon;

    /// <summary>Shows a resource. The format of its amount depends on its kind.</summary>
    /// <param name="iHottimeCount">Amount that a bonus event has added, or 0.</param>
    public void ResetITEM(KQ_ResourceType eResourceType, KQ_ResourceKind eKind, int iCount, int iHottimeCount)
    {
        m_vIcon = m_vIcon.OrNull() ?? KQ_IconCtrl.CreateImageCTRL(m_vRewardImg, m_vImageParent);
        if (!m_vIcon.Exists())
            return;

        // The call also returns an explanation, which is not shown here.
        string? strExplain = null;
        var vImage = m_vIcon.SetResourceImage(eResourceType, iShopID: 0, KQ_IconCtrl.m_iPlainPicture, ref strExplain);
        ResetFormatKEY(m_vName, vImage?.m_NAME);
        m_vNew.OrNull()?.SetActive(false);
        m_vGaugeCtrl.OrNull()?.Owner.SetActive(false);
        m_vUpgrade.OrNull()?.Owner.SetActive(false);
        ShowAmount(eResourceType, eKind, iCount, iHottimeCount);
    }

    /// <summary>
    /// Shows the amount of a resource, and what a bonus event has added to it. Resources for ancient sets have a limit,
    /// which is shown too.
    /// </summary>
    private void ShowAmount(KQ_ResourceType eResourceType, KQ_ResourceKind eKind, int iCount, int iHottimeCount)
    {
        bool hasEventBonus = iHottimeCount != 0;
        switch (eKind)
        {
            case KQ_ResourceKind.ancientforce when eResourceType != KQ_ResourceType.ancient_change_ticket:
                int iMax = KQ_ResourceData.GetAncientResourcesCountMax(eResourceType);
                ResetFormatKEY(m_vCount, "text_key_ui_format_val_per_val", iCount, iMax);
                break;
            case KQ_ResourceKind.mineral when hasEventBonus:
                ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val_hottime", iCount, iHottimeCount);
                break;
            case KQ_ResourceKind.mineral when iCount < m_iShortenedFrom:
                ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val", iCount);
                break;
            case not (KQ_ResourceKind.mineral or KQ_ResourceKind.ancientforce) when hasEventBonus:
                ResetWealthAdded(m_vCount, iCount, iHottimeCount);
                break;
            default:
                ResetWealthK(m_vCount, iCount);
                break;
        }
    }

    /// <summary>
    /// Halcons are stones that upgrade items. Adds to the row of one how many the next upgrade costs, and which upgrade
    /// the player can already pay for.
    /// </summary>
    public void ResetMineral(KQ_MineralType eType)
    {
        bool isHalcon = eType <= KQ_MineralType.darkhalcon;
        if (!isHalcon)
            return;

        // The player is saving for the cheapest upgrade that they cannot pay for yet.
        int iAmount = Account.GetMineral(eType);
        var eGradeBeforeUpgrade = KQ_ItemGradeData.GetNextGoalGradeType(iAmount);
        int iRequired = KQ_ItemGradeData.GetItemGradeData(eGradeBeforeUpgrade)?.a_iGradeupItem ?? 0;
        if (iRequired <= 0)
            return;

        ResetFormatKEY(
            m_vCount,
            "text_key_ui_format_val_per_val",
            GetK(iAmount, HalconsShortenedFrom),
            GetK(iRequired, HalconsShortenedFrom)
        );
        m_vGaugeCtrl.OrNull()?.Owner.SetActive(true);
        m_vGaugeCtrl.OrNull()?.Value = Math.Min(1, iAmount / (float)iRequired);
        ShowBestPossibleUpgrade(iAmount);
    }

    /// <summary>Shows the grades before and after the best upgrade that a number of halcons can pay for.</summary>
    private void ShowBestPossibleUpgrade(int iHalcons)
    {
        var eGradeBefore = KQ_ItemGradeData.GetPossibleGradeType(iHalcons);
        if (eGradeBefore == KQ_ItemGradeType.none)
            return;

        m_vUpgrade.OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(
            m_vUpgrade,
            "text_key_format_shift",
            KQ_MineralInfoCtrl.FormatGrade(eGradeBefore),
            KQ_MineralInfoCtrl.FormatGrade(eGradeBefore + 1)
        );
    }

    /// <summary>Shows a number of health potions.</summary>
    public void ResetArenaITEM(int iCount)
    {
        ResetITEM(KQ_ResourceType.hp_potion, KQ_ResourceKind.etc, iCount, iHottimeCount: 0);
        ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val", iCount);
    }

    /// <summary>Returns an amount as a text, in thousands if it is at least <paramref name="iMax"/>.</summary>
    public static string GetK(int iValue, int iMax) => TextFormatter.Amount(iValue, iMax);
}
