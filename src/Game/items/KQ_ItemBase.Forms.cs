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
        foreach (var (vRow, fRating) in ReadOptions(vData))
        {
            var vOption = CreateOptionBase(vRow);
            vOption.a_fOptionRating = fRating;
            m_dicItemOptionBase.TryAdd(vRow.a_eStatType, vOption);
        }
    }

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
            var (id, fRating) = OptionAt(i);
            KQ_JSONCtrl.Set(vData, m_strOptionIDKEY + i, id);
            KQ_JSONCtrl.Set(vData, m_strOptionRateKEY + i, fRating);
        }
        return vData;
    }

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
        for (int i = 0; i < OptionCount; i++)
        {
            var (id, fRating) = OptionAt(i);
            KQ_JSONCtrl.SetString(
                vData,
                $"v{FirstOptionPackIndex + i}",
                GetOptionPack(id, (int)(fRating * OptionPackPrecision))
            );
        }
        return vData;
    }

    /// <summary>Adds the options as pairs of id and rating, under the positions from the given one on.</summary>
    public virtual JsonNode? ToAPIOption(JsonNode vData, int iFirstIndex)
    {
        if (m_vItemData == null)
            return null;

        for (int i = 0; i < OptionCount; i++)
        {
            var (id, fRating) = OptionAt(i);
            KQ_JSONCtrl.SetString(vData, $"v{iFirstIndex + 2 * i}", id);
            KQ_JSONCtrl.SetString(vData, $"v{iFirstIndex + 2 * i + 1}", fRating);
        }
        return vData;
    }

    public virtual int GetOptionPack(int iOptionID, int iOptionRate) => iOptionID + iOptionRate * OptionPackDivisor;

    /// <summary>Every form fills the places of missing options with zeros.</summary>
    public (int Id, float Rating) OptionAt(int iIndex) =>
        iIndex < m_dicItemOptionBase.Count
        && m_dicItemOptionBase.GetAt(iIndex).Value is { a_vItemOptionData: { } vRow } vOption
            ? (vRow.a_iID, vOption.a_fOptionRating)
            : (0, 0);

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
            if (KQ_GlobalChartMGR.a_inst.GetOption(KQ_JSONCtrl.GetINT(vData, m_strOptionIDKEY + i)) is { } vRow)
                yield return (vRow, KQ_JSONCtrl.GetFLOAT(vData, m_strOptionRateKEY + i));
        }
    }
}
