namespace Orvane.Game;

// The forms in which an item travels: the encoded row of replies, and the two plain upload forms.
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

    /// <summary>An option pack keeps the option's id in its three low digits, so ids stay below this.</summary>
    public const int OptionPackDivisor = 1000;

    private const int OptionPackPrecision = 1000;
    private const int FirstOptionPackIndex = 16;

    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData == null)
            return;

        ReadGrowth(vData);
        m_bLock = KQ_JSONCtrl.GetBYTE(vData, m_strLockKEY) == 1;
        m_dicItemOptionBase.Clear();
        foreach (var (row, rating) in ReadOptions(vData))
        {
            var option = CreateOptionBase(row);
            option.a_fOptionRating = rating;
            m_dicItemOptionBase.TryAdd(row.a_eStatType, option);
        }
    }

    public virtual JsonNode? ToJSON()
    {
        if (m_vItemData == null)
            return null;

        var data = JsonNode.Object();
        KQ_JSONCtrl.Set(data, m_strGUIDKEY, m_lGUID);
        KQ_JSONCtrl.Set(data, m_strGradeKEY, (int)m_eGrade);
        KQ_JSONCtrl.Set(data, m_strUpgradeKEY, m_iUpgrade);
        KQ_JSONCtrl.Set(data, m_strExpKEY, m_lEXP);
        KQ_JSONCtrl.Set(data, m_strTranscendenceKEY, m_iTranscendence);
        KQ_JSONCtrl.Set(data, m_strReinforceKEY, m_iReinforce);
        KQ_JSONCtrl.Set(data, m_strLockKEY, m_bLock ? "1" : "0");
        for (int i = 0; i < OptionCount; i++)
        {
            var (id, rating) = OptionAt(i);
            KQ_JSONCtrl.Set(data, m_strOptionIDKEY + i, id);
            KQ_JSONCtrl.Set(data, m_strOptionRateKEY + i, rating);
        }
        return data;
    }

    public virtual JsonNode? ToAPI()
    {
        if (m_vItemData == null)
            return null;

        var data = JsonNode.Object();
        KQ_JSONCtrl.SetString(data, "v5", m_lGUID);
        KQ_JSONCtrl.SetString(data, "v6", m_vItemData.a_iID);
        KQ_JSONCtrl.SetString(data, "v7", m_lEXP);
        KQ_JSONCtrl.SetString(data, "v8", (int)m_eGrade);
        KQ_JSONCtrl.SetString(data, "v9", m_iUpgrade);
        KQ_JSONCtrl.SetString(data, "v10", m_iTranscendence);
        KQ_JSONCtrl.SetString(data, "v11", m_iReinforce);
        KQ_JSONCtrl.SetString(data, "v12", m_bLock ? "1" : "0");
        for (int i = 0; i < OptionCount; i++)
        {
            var (id, rating) = OptionAt(i);
            KQ_JSONCtrl.SetString(data, $"v{FirstOptionPackIndex + i}", GetOptionPack(id, (int)(rating * OptionPackPrecision)));
        }
        return data;
    }

    /// <summary>Adds the options as pairs of id and rating, under the positions from the given one on.</summary>
    public virtual JsonNode? ToAPIOption(JsonNode vData, int iFirstIndex)
    {
        if (m_vItemData == null)
            return null;

        for (int i = 0; i < OptionCount; i++)
        {
            var (id, rating) = OptionAt(i);
            KQ_JSONCtrl.SetString(vData, $"v{iFirstIndex + 2 * i}", id);
            KQ_JSONCtrl.SetString(vData, $"v{iFirstIndex + 2 * i + 1}", rating);
        }
        return vData;
    }

    public virtual int GetOptionPack(int iOptionID, int iOptionRate) => iOptionID + iOptionRate * OptionPackDivisor;

    protected void ReadGrowth(JsonNode vData)
    {
        m_lGUID = KQ_JSONCtrl.GetLONG(vData, m_strGUIDKEY);
        m_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetINT(vData, m_strGradeKEY);
        m_iUpgrade = KQ_JSONCtrl.GetINT(vData, m_strUpgradeKEY);
        m_lEXP = KQ_JSONCtrl.GetLONG(vData, m_strExpKEY);
        m_iTranscendence = KQ_JSONCtrl.GetINT(vData, m_strTranscendenceKEY);
        m_iReinforce = KQ_JSONCtrl.GetINT(vData, m_strReinforceKEY);
    }

    /// <summary>The options that a row names and the option table knows.</summary>
    protected static IEnumerable<(KQ_ItemOptionData Row, float Rating)> ReadOptions(JsonNode vData)
    {
        for (int i = 0; i < OptionCount; i++)
        {
            if (KQ_GlobalChartMGR.a_inst.GetOption(KQ_JSONCtrl.GetINT(vData, m_strOptionIDKEY + i)) is { } row)
                yield return (row, KQ_JSONCtrl.GetFLOAT(vData, m_strOptionRateKEY + i));
        }
    }

    // Every form fills the places of missing options with zeros.
    private (int Id, float Rating) OptionAt(int index) =>
        index < m_dicItemOptionBase.Count && m_dicItemOptionBase.GetAt(index).Value is { a_vItemOptionData: { } row } option
            ? (row.a_iID, option.a_fOptionRating)
            : (0, 0);
}
