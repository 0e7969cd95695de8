using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

// Reads and writes the hero's row in the account's data.
public partial class KQ_CharacterDB
{
    public const string m_strChapterKEY = "Chapter ID";
    public const string m_strGearSetKEY = "Gear SET";
    public const string m_strExpKEY = "EXP";
    public const string m_strInvenMAXKEY = "Inven MAX";
    public const string m_strInvenOdinKEY = "Inven Need Odin";
    public const string m_strInvenNextCount = "Inven Next Count";
    public const string m_strAncientPassiveKEY = "Ancient Passive";

    /// <summary>
    /// Reads the hero's row. If a value is missing, the old one stays, except for the ancient passives.
    /// </summary>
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

        // Without this value, the hero has no passive skills of ancient sets.
        m_eAncientPassive = (KQ_AncientPassiveFlag)KQ_JSONCtrl.GetBYTE(vData, m_strAncientPassiveKEY);

        // The saved chapter may not exist in this version of the game.
        NormalizeChapterID();
    }

    /// <summary>Returns the hero's row for the data on this computer. Null without a class.</summary>
    public virtual JsonNode? ToJSON()
    {
        if (m_vClassData == null)
            return null;

        // Never write a chapter that does not exist.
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

    /// <summary>
    /// Returns the hero's row for the service, where columns have numbers instead of names. Null without a class.
    /// </summary>
    public virtual JsonNode? ToAPI()
    {
        if (m_vClassData == null)
            return null;

        // Never write a chapter that does not exist.
        NormalizeChapterID();

        // The columns before "v5" name the sender and the slot. They are added when the row is sent.
        var vData = JsonNode.Object();
        KQ_JSONCtrl.SetString(vData, "v5", m_lSerialNO);
        KQ_JSONCtrl.SetString(vData, "v6", m_vClassData.a_iID);
        KQ_JSONCtrl.SetString(vData, "v7", m_lEXP);
        KQ_JSONCtrl.SetString(vData, "v8", (byte)m_eGearSetID);
        KQ_JSONCtrl.SetString(vData, "v9", m_iChapterID);
        KQ_JSONCtrl.SetString(vData, "v10", (byte)m_eAncientPassive);
        return vData;
    }

    /// <summary>
    /// Returns true if a row belongs to this hero. Otherwise logs a warning, because the service has sent the row of
    /// another hero for this slot.
    /// </summary>
    private bool IsOwnRow([NotNullWhen(true)] JsonNode? vRow, string strTable)
    {
        if (vRow == null)
            return false;

        if (KQ_JSONCtrl.GetLONG(vRow, KQ_Constant.m_strSerialKEY) == m_lSerialNO)
            return true;

        Log.Warning($"A row of the {strTable} table is ignored: it belongs to another hero than the one in its slot.");
        return false;
    }
}
