namespace Orvane.Game;

/// <summary>A resource with its name and an amount.</summary>
public partial class KQ_MaterialBoxItemCtrl : KQ_SimpleComp
{
    /// <summary>Where the picture goes.</summary>
    public SceneObject? m_vImageParent;

    /// <summary>The template of the picture.</summary>
    public SceneObject? m_vRewardImg;

    public Label? m_vName;
    public Label? m_vCount;
    public SceneObject? m_vNew;

    /// <summary>How far a halcon is from paying for the next advancement, and the highest that it pays for.</summary>
    public ProgressBar? m_vGaugeCtrl;

    public Label? m_vUpgrade;

    private const int m_iShortenedFrom = 1_000_000;
    private const int HalconsShortenedFrom = 10_000;

    private KQ_IconCtrl? m_vIcon;

    /// <param name="iHottimeCount">What an event has added to the amount.</param>
    public void ResetITEM(KQ_ResourceType eResourceType, KQ_ResourceKind eKind, int iCount, int iHottimeCount)
    {
        m_vIcon = m_vIcon.OrNull() ?? KQ_IconCtrl.CreateImageCTRL(m_vRewardImg, m_vImageParent);
        if (!m_vIcon.Exists())
            return;

        string? strExplain = null;
        ResetFormatKEY(
            m_vName,
            m_vIcon.SetResourceImage(eResourceType, 0, KQ_IconCtrl.m_iPlainPicture, ref strExplain)?.m_NAME
        );
        m_vNew.OrNull()?.SetActive(false);
        m_vGaugeCtrl.OrNull()?.Owner.SetActive(false);
        m_vUpgrade.OrNull()?.Owner.SetActive(false);
        if (eKind == KQ_ResourceKind.ancientforce && eResourceType != KQ_ResourceType.ancient_change_ticket)
        {
            ResetFormatKEY(
                m_vCount,
                "text_key_ui_format_val_per_val",
                iCount,
                KQ_ResourceData.GetAncientResourcesCountMax(eResourceType)
            );
        }
        else if (eKind == KQ_ResourceKind.mineral && iHottimeCount != 0)
        {
            ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val_hottime", iCount, iHottimeCount);
        }
        else if (eKind == KQ_ResourceKind.mineral && iCount < m_iShortenedFrom)
        {
            ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val", iCount);
        }
        else if (eKind != KQ_ResourceKind.ancientforce && iHottimeCount != 0)
        {
            ResetWealthAdded(m_vCount, iCount, iHottimeCount);
        }
        else
        {
            ResetWealthK(m_vCount, iCount);
        }
    }

    /// <summary>Adds to a halcon's row how far it is from the next advancement.</summary>
    public void ResetMineral(KQ_MineralType eType)
    {
        int iHave = Account.GetMineral(eType);
        if (
            eType > KQ_MineralType.darkhalcon
            || KQ_ItemGradeData.GetItemGradeData(KQ_ItemGradeData.GetNextGoalGradeType(iHave))?.a_iGradeupItem
                is not (> 0 and var iGoal)
        )
        {
            return;
        }

        ResetFormatKEY(
            m_vCount,
            "text_key_ui_format_val_per_val",
            GetK(iHave, HalconsShortenedFrom),
            GetK(iGoal, HalconsShortenedFrom)
        );
        m_vGaugeCtrl.OrNull()?.Owner.SetActive(true);
        m_vGaugeCtrl.OrNull()?.Value = Math.Min(1, iHave / (float)iGoal);
        if (KQ_ItemGradeData.GetPossibleGradeType(iHave) is not KQ_ItemGradeType.none and var eGrade)
        {
            m_vUpgrade.OrNull()?.Owner.SetActive(true);
            ResetFormatKEY(
                m_vUpgrade,
                "text_key_format_shift",
                KQ_MineralInfoCtrl.InItsColour(eGrade),
                KQ_MineralInfoCtrl.InItsColour(eGrade + 1)
            );
        }
    }

    public void ResetArenaITEM(int iCount)
    {
        ResetITEM(KQ_ResourceType.hp_potion, KQ_ResourceKind.etc, iCount, 0);
        ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val", iCount);
    }

    public static string GetK(int iValue, int iMax) => TextFormatter.Amount(iValue, iMax);
}
