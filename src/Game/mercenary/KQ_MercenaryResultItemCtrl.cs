namespace Orvane.Game;

/// <summary>One line of what something gives: a picture, a name and an amount.</summary>
public partial class KQ_MercenaryResultItemCtrl : KQ_SimpleComp
{
    public KQ_IconCtrl? m_vIcon;
    public Label? m_vName;
    public Label? m_vCount;

    public void ResetBuff(int iBuffID, string? strOptionKEY, float fRate)
    {
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID) is { } vBuff)
            m_vIcon.OrNone()?.SetImage(vBuff.a_eImageType);

        // The rate has a label of its own.
        m_vName.OrNone()?.Text = Localization.Get(strOptionKEY).Replace("+{0}%", "").Replace("{0}%", "").Replace("  ", " ").Trim();
        ResetFormatKEY(m_vCount, "text_key_ui_format_val_rate", fRate);
    }

    public void ResetDATA(KQ_ResourceType eType, long lCount, int iShopID)
    {
        string? strExplain = null;
        m_vIcon.OrNone()?.SetResourceImage(eType, iShopID, 0, ref strExplain);
        ResetFormatKEY(m_vName, KQ_ResourceData.GetData(eType)?.a_strNameKey ?? KQ_ShopMGR.a_inst.GetShopData(iShopID)?.a_strName);
        ResetWealthK(m_vCount, lCount);
    }
}
