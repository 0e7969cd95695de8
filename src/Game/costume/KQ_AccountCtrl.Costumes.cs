using System.Diagnostics.CodeAnalysis;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The costumes of all heroes: loading them, and applying the rows that replies to costume calls contain.
public partial class KQ_AccountCtrl
{
    /// <summary>True when the costumes are loaded. The login does not wait for that.</summary>
    public bool a_bHasCostumes { get; private set; }

    /// <summary>Returns a costume of any hero, or null.</summary>
    public KQ_CostumeItem? GetCostume(long lGUID)
    {
        foreach (var vHero in Heroes)
        {
            if (vHero.GetCostume(lGUID) is { } vCostume)
                return vCostume;
        }

        return null;
    }

    public void DeleteCostume(long lGUID)
    {
        foreach (var vHero in Heroes)
        {
            if (vHero.GetCostume(lGUID) is { } vCostume)
                vHero.RemoveCOSTUME(vCostume);
        }
    }

    public virtual IEnumerator DoAPI_LOAD_COSTUME(Callback? onFinish) =>
        LoadBehindWaitPopup(API_LOAD_COSTUME, onFinish);

    /// <summary>Replaces the costumes of all heroes.</summary>
    public void OnAPI_LOAD_COSTUME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, API_LOAD_COSTUME))
            return;

        // If the table is empty, the heroes have no costumes. If it is missing, the old ones stay.
        if (vRESULT["table0"] != null)
            LoadCostumes(vRESULT.Rows("table0"));

        a_bHasCostumes = true;
        m_eSTEP = Completed;
    }

    /// <summary>
    /// Adds the costumes of the rows, and returns them. If a row belongs to no hero, asks the player whether to retry,
    /// and returns null.
    /// </summary>
    public KQ_CostumeItem[]? OnAPI_COSTUME_ADD(JsonNode? vRows)
    {
        if (!AllBelongToHeroes(vRows))
            return null;

        return [.. vRows.Select(vRow => AddCostume(vRow, bNew: true)).OfType<KQ_CostumeItem>()];
    }

    /// <summary>Updates costumes. Returns false, and asks whether to retry, if a row belongs to no hero.</summary>
    public bool OnAPI_COSTUME_UPDATE(JsonNode? vRows)
    {
        if (!AllBelongToHeroes(vRows))
            return false;

        ChangeCostumes(vRows, (vCostume, vRow) => vCostume.Parse(vRow));
        return true;
    }

    /// <summary>Deletes costumes. Returns false, and asks whether to retry, if there is no table.</summary>
    public bool OnAPI_COSTUME_DELETE(JsonNode? vRows)
    {
        foreach (var lGUID in DeletedIDs(vRows))
            DeleteCostume(lGUID);

        return CheckOrOfferRetry(vRows != null);
    }

    /// <summary>Shows a message that closes by itself.</summary>
    public void OnCostumeAPIErrorMSG(string strMSG) => CurrentScreen?.ShowBriefMessage(strMSG);

    private static IEnumerable<long> DeletedIDs(JsonNode? vRows) =>
        vRows?.Select(vRow => KQ_JSONCtrl.GetLONG(vRow, "Delete GUID")) ?? [];

    /// <summary>Replaces the costumes of all heroes.</summary>
    private void LoadCostumes(IEnumerable<JsonNode> vRows)
    {
        foreach (var vHero in Heroes)
            vHero.ClearCostume();

        foreach (var vRow in vRows)
            AddCostume(vRow, bNew: false);

        UpdateSTATs();
    }

    /// <summary>
    /// Adds the costume of a row to its hero, and returns it. Returns null if the costume is unknown or belongs to no
    /// hero.
    /// </summary>
    private KQ_CostumeItem? AddCostume(JsonNode vRow, bool bNew)
    {
        var iID = KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY);
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, iID);
        var vHero = FindOwner(vRow);
        var vCostume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vData);
        if (vHero == null || vCostume == null)
        {
            Log.Warning($"Costume {iID} is ignored: it is unknown, or there is no hero in its slot.");
            return null;
        }

        vCostume.Parse(vRow);
        vHero.AddAndApplyCostume(vCostume, bNew);
        return vCostume;
    }

    /// <summary>
    /// Returns true if there is a table, and each of its rows belongs to a hero. Otherwise asks the player whether to
    /// retry.
    /// </summary>
    private bool AllBelongToHeroes([NotNullWhen(true)] JsonNode? vRows) =>
        CheckOrOfferRetry(vRows?.All(vRow => FindOwner(vRow) != null) == true);

    /// <summary>Changes the costume of each row, and then updates the stats of its hero.</summary>
    /// <param name="onChange">Changes the costume as the row says.</param>
    private void ChangeCostumes(IEnumerable<JsonNode> vRows, Action<KQ_CostumeItem, JsonNode> onChange)
    {
        foreach (var vRow in vRows)
        {
            var vHero = FindOwner(vRow);
            var vCostume = vHero?.GetCostume(KQ_JSONCtrl.GetLONG(vRow, "GUID"));
            if (vHero == null || vCostume == null)
                continue;

            onChange(vCostume, vRow);
            vCostume.UpdateSTATs();

            // The flags of the costume decide whether the hero wears it, gets its stats and gets its element.
            vHero.ApplyCostumeFlags(vCostume);
            vHero.UpdateSTATs();
        }
    }
}
