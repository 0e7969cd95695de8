namespace Orvane.Game;

// How items are written to and read from JSON: FromJSON reads a row of a reply, ToJSON writes the same format, and
// ToAPI writes the numbered members ("v5") of a request.
public partial class KQ_ItemBase
{
    public const string m_strGUIDKEY = "GUID";
    public const string m_strGradeKEY = "Grade";
    public const string m_strUpgradeKEY = "Upgrade";
    public const string m_strExpKEY = "EXP";
    public const string m_strTranscendenceKEY = "Transcendence";
    public const string m_strReinforceKEY = "Reinforce";
    public const string m_strLockKEY = "Lock";
    public const string m_strOptionIDKEY = "OptionID";
    public const string m_strOptionRateKEY = "OptionRateID";

    /// <summary>
    /// An option pack is one number for an option's id and rating. The id has the last three digits, so all ids must be
    /// below this value.
    /// </summary>
    public const int OptionPackDivisor = 1000;

    /// <summary>An option pack stores the rating in thousandths.</summary>
    private const int OptionPackPrecision = 1000;

    /// <summary>A request has the option packs in the members "v16" to "v18".</summary>
    private const int FirstOptionPackIndex = 16;

    /// <summary>Reads the item from a row of a reply.</summary>
    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData == null)
            return;

        ReadGrowth(vData);
        m_bLock = KQ_JSONCtrl.GetBYTE(vData, m_strLockKEY) == 1;
        m_dicItemOptionBase.Clear();
        foreach (var (vOptionData, fRating) in ReadOptions(vData))
        {
            var vOption = CreateOptionBase(vOptionData);
            vOption.a_fOptionRating = fRating;
            m_dicItemOptionBase.TryAdd(vOptionData.a_eStatType, vOption);
        }
    }

    /// <summary>Writes the item in the format that <see cref="FromJSON"/> reads.</summary>
    public virtual JsonNode? ToJSON()
    {
        if (m_vItemData == null)
            return null;

        var vData = JsonNode.Object();
        KQ_JSONCtrl.Set(vData, m_strGUIDKEY, m_lGUID);
        KQ_JSONCtrl.Set(vData, m_strGradeKEY, (int)m_eGrade);
        KQ_JSONCtrl.Set(vData, m_strUpgradeKEY, m_iUpgrade);
        KQ_JSONCtrl.Set(vData, m_strExpKEY, m_lEXP);
        KQ_JSONCtrl.Set(vData, m_strTranscendenceKEY, m_iTranscendence);
        KQ_JSONCtrl.Set(vData, m_strReinforceKEY, m_iReinforce);
        KQ_JSONCtrl.Set(vData, m_strLockKEY, m_bLock ? "1" : "0");
        for (int i = 0; i < OptionCount; i++)
        {
            var (iOptionId, fRating) = GetOptionIdAndRating(i);
            KQ_JSONCtrl.Set(vData, m_strOptionIDKEY + i, iOptionId);
            KQ_JSONCtrl.Set(vData, m_strOptionRateKEY + i, fRating);
        }
        return vData;
    }

    /// <summary>
    /// Writes the item in the format of requests. There, members have numbers instead of names: "v8" is the grade.
    /// </summary>
    public virtual JsonNode? ToAPI()
    {
        if (m_vItemData == null)
            return null;

        var vData = JsonNode.Object();
        KQ_JSONCtrl.SetString(vData, "v5", m_lGUID);
        KQ_JSONCtrl.SetString(vData, "v6", m_vItemData.a_iID);
        KQ_JSONCtrl.SetString(vData, "v7", m_lEXP);
        KQ_JSONCtrl.SetString(vData, "v8", (int)m_eGrade);
        KQ_JSONCtrl.SetString(vData, "v9", m_iUpgrade);
        KQ_JSONCtrl.SetString(vData, "v10", m_iTranscendence);
        KQ_JSONCtrl.SetString(vData, "v11", m_iReinforce);
        KQ_JSONCtrl.SetString(vData, "v12", m_bLock ? "1" : "0");
        AddRandomOptions(vData);
        return vData;
    }

    /// <summary>Adds a number for each random option to a request. It contains both the id and the rating.</summary>
    private void AddRandomOptions(JsonNode vData)
    {
        for (int i = 0; i < OptionCount; i++)
        {
            var (iOptionId, fRating) = GetOptionIdAndRating(i);
            int iOptionPack = GetOptionPack(iOptionId, (int)(fRating * OptionPackPrecision));
            KQ_JSONCtrl.SetString(vData, $"v{FirstOptionPackIndex + i}", iOptionPack);
        }
    }

    /// <summary>Adds the id and the rating of each option to a request. Each pair takes two numbered members.</summary>
    /// <param name="iFirstIndex">Number of the first member: 16 writes "v16", "v17" and so on.</param>
    public virtual JsonNode? ToAPIOption(JsonNode vData, int iFirstIndex)
    {
        if (m_vItemData == null)
            return null;

        for (int i = 0; i < OptionCount; i++)
        {
            var (iOptionId, fRating) = GetOptionIdAndRating(i);
            int iIdIndex = iFirstIndex + 2 * i;
            KQ_JSONCtrl.SetString(vData, $"v{iIdIndex}", iOptionId);
            KQ_JSONCtrl.SetString(vData, $"v{iIdIndex + 1}", fRating);
        }
        return vData;
    }

    /// <summary>Packs an option's id and its rating in thousandths into one number.</summary>
    public virtual int GetOptionPack(int iOptionID, int iOptionRate) => iOptionID + iOptionRate * OptionPackDivisor;

    /// <summary>
    /// Returns the id and rating of an option. Returns zeros if the item has fewer options, because all formats have
    /// members for <see cref="OptionCount"/> options.
    /// </summary>
    public (int Id, float Rating) GetOptionIdAndRating(int iIndex)
    {
        if (iIndex >= m_dicItemOptionBase.Count)
            return (0, 0);

        var vOption = m_dicItemOptionBase.GetAt(iIndex).Value;
        return vOption.a_vItemOptionData is { } vOptionData ? (vOptionData.a_iID, vOption.a_fOptionRating) : (0, 0);
    }

    /// <summary>Reads the serial number and everything that the player can improve.</summary>
    protected void ReadGrowth(JsonNode vData)
    {
        m_lGUID = KQ_JSONCtrl.GetLONG(vData, m_strGUIDKEY);
        m_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetINT(vData, m_strGradeKEY);
        m_iUpgrade = KQ_JSONCtrl.GetINT(vData, m_strUpgradeKEY);
        m_lEXP = KQ_JSONCtrl.GetLONG(vData, m_strExpKEY);
        m_iTranscendence = KQ_JSONCtrl.GetINT(vData, m_strTranscendenceKEY);
        m_iReinforce = KQ_JSONCtrl.GetINT(vData, m_strReinforceKEY);
    }

    /// <summary>Reads the options of an item. Options that are not in the option table are left out.</summary>
    protected static IEnumerable<(KQ_ItemOptionData OptionData, float Rating)> ReadOptions(JsonNode vData)
    {
        for (int i = 0; i < OptionCount; i++)
        {
            int iOptionId = KQ_JSONCtrl.GetINT(vData, m_strOptionIDKEY + i);
            if (KQ_GlobalChartMGR.a_inst.GetOption(iOptionId) is { } vOptionData)
                yield return (vOptionData, KQ_JSONCtrl.GetFLOAT(vData, m_strOptionRateKEY + i));
        }
    }
}
