using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

// The character's row in the account table, and its upload form.
public partial class KQ_CharacterDB
{
    public const string m_strChapterKEY = "Chapter ID";
    public const string m_strGearSetKEY = "Gear SET";
    public const string m_strExpKEY = "EXP";
    public const string m_strInvenMAXKEY = "Inven MAX";
    public const string m_strInvenOdinKEY = "Inven Need Odin";
    public const string m_strInvenNextCount = "Inven Next Count";
    public const string m_strAncientPassiveKEY = "Ancient Passive";

    /// <summary>A missing key keeps its field, except the ancient passives, which it closes.</summary>
    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData == null)
            return;

        m_lSerialNO = KQ_JSONCtrl.GetLONG(vData, KQ_Constant.m_strSerialKEY, m_lSerialNO);
        m_lEXP = KQ_JSONCtrl.GetLONG(vData, m_strExpKEY, m_lEXP);
        m_eGearSetID = (KQ_GearSetType)KQ_JSONCtrl.GetBYTE(vData, m_strGearSetKEY, (byte)m_eGearSetID);
        m_iChapterID = KQ_JSONCtrl.GetINT(vData, m_strChapterKEY, m_iChapterID);
        m_iInvenCountMAX = KQ_JSONCtrl.GetINT(vData, m_strInvenMAXKEY, m_iInvenCountMAX);
        m_iInvenNeedOdin = KQ_JSONCtrl.GetINT(vData, m_strInvenOdinKEY, m_iInvenNeedOdin);
        m_iInvenNextCount = KQ_JSONCtrl.GetINT(vData, m_strInvenNextCount, m_iInvenNextCount);
        m_eAncientPassive = (KQ_AncientPassiveFlag)KQ_JSONCtrl.GetBYTE(vData, m_strAncientPassiveKEY);
        NormalizeChapterID();
    }

    public virtual JsonNode? ToJSON()
    {
        if (m_vClassData == null)
            return null;

        NormalizeChapterID();
        var vData = JsonNode.Object();
        KQ_JSONCtrl.Set(vData, KQ_Constant.m_strSerialKEY, m_lSerialNO);
        KQ_JSONCtrl.Set(vData, m_strExpKEY, m_lEXP);
        KQ_JSONCtrl.Set(vData, m_strGearSetKEY, (byte)m_eGearSetID);
        KQ_JSONCtrl.Set(vData, m_strChapterKEY, m_iChapterID);
        KQ_JSONCtrl.Set(vData, m_strInvenMAXKEY, m_iInvenCountMAX);
        KQ_JSONCtrl.Set(vData, m_strInvenOdinKEY, m_iInvenNeedOdin);
        KQ_JSONCtrl.Set(vData, m_strInvenNextCount, m_iInvenNextCount);
        KQ_JSONCtrl.Set(vData, m_strAncientPassiveKEY, (byte)m_eAncientPassive);
        return vData;
    }

    public virtual JsonNode? ToAPI()
    {
        if (m_vClassData == null)
            return null;

        NormalizeChapterID();
        var vData = JsonNode.Object();
        KQ_JSONCtrl.SetString(vData, "v5", m_lSerialNO);
        KQ_JSONCtrl.SetString(vData, "v6", m_vClassData.a_iID);
        KQ_JSONCtrl.SetString(vData, "v7", m_lEXP);
        KQ_JSONCtrl.SetString(vData, "v8", (byte)m_eGearSetID);
        KQ_JSONCtrl.SetString(vData, "v9", m_iChapterID);
        KQ_JSONCtrl.SetString(vData, "v10", (byte)m_eAncientPassive);
        return vData;
    }

    private bool IsOwnRow([NotNullWhen(true)] JsonNode? vRow, string strTable)
    {
        if (vRow == null)
            return false;
        if (KQ_JSONCtrl.GetLONG(vRow, KQ_Constant.m_strSerialKEY) == m_lSerialNO)
            return true;

        Log.Warning(
            $"A row of the {strTable} table is passed over: it belongs to another character than the one in its slot."
        );
        return false;
    }
}
