using System.Diagnostics.CodeAnalysis;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The costumes that the account's characters hold: their load, and the readers that the costume calls share.
public partial class KQ_AccountCtrl
{
    /// <summary>False when the player has signed in without waiting for them.</summary>
    public bool a_bHasCostumes { get; private set; }

    public KQ_CostumeItem? GetCostume(long lGUID) =>
        Heroes.Select(vDB => vDB.GetCostume(lGUID)).FirstOrDefault(vOne => vOne != null);

    public void DeleteCostume(long lGUID)
    {
        foreach (var vCharacter in Heroes)
        {
            if (vCharacter.GetCostume(lGUID) is { } vCostume)
                vCharacter.RemoveCOSTUME(vCostume);
        }
    }

    public virtual IEnumerator DoAPI_LOAD_COSTUME(Callback? onFinish) =>
        LoadBehindWaitPopup(API_LOAD_COSTUME, onFinish);

    public void OnAPI_LOAD_COSTUME(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, API_LOAD_COSTUME))
            return;

        // An empty table says that the last costume is gone; a missing one says nothing.
        if (vRESULT["table0"] != null)
            LoadCostumes(vRESULT.Rows("table0"));

        a_bHasCostumes = true;
        m_eSTEP = Completed;
    }

    /// <summary>The added costumes; none, with the retry box up, when the table is unusable.</summary>
    public KQ_CostumeItem[]? OnAPI_COSTUME_ADD(JsonNode? vRows) =>
        HasOwners(vRows) ? [.. vRows.Select(vRow => AddCostume(vRow, true)).OfType<KQ_CostumeItem>()] : null;

    public bool OnAPI_COSTUME_UPDATE(JsonNode? vRows)
    {
        if (!HasOwners(vRows))
            return false;

        ChangeCostumes(vRows, (vCostume, vRow) => vCostume.Parse(vRow));
        return true;
    }

    public bool OnAPI_COSTUME_DELETE(JsonNode? vRows)
    {
        foreach (var lGUID in DeletedIDs(vRows))
            DeleteCostume(lGUID);

        return PassOrRetry(vRows != null, API_BEGIN_UPDATE);
    }

    public void OnCostumeAPIErrorMSG(string strMSG) => CurrentScreen?.ShowBriefMessage(strMSG);

    private static IEnumerable<long> DeletedIDs(JsonNode? vRows) =>
        vRows?.Select(vRow => KQ_JSONCtrl.GetLONG(vRow, "Delete GUID")) ?? [];

    private void LoadCostumes(IEnumerable<JsonNode> vRows)
    {
        var dicBefore = Heroes
            .SelectMany(vCharacter => vCharacter.a_vCOSTUMEITEMs)
            .DistinctBy(vCostume => vCostume.a_lGUID)
            .ToDictionary(vCostume => vCostume.a_lGUID);
        foreach (var vCharacter in Heroes)
            vCharacter.ClearCostume();

        foreach (var vRow in vRows)
        {
            AddCostume(
                vRow,
                false,
                dicBefore.GetValueOrDefault(KQ_JSONCtrl.GetLONG(vRow, KQ_CostumeItem.m_strGUIDKEY))
            );
        }

        UpdateSTATs();
    }

    /// <param name="vHeld">The costume itself, if it was here before.</param>
    private KQ_CostumeItem? AddCostume(JsonNode vRow, bool bNew, KQ_CostumeItem? vHeld = null)
    {
        var iID = KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY);
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, iID);
        if (
            FindOwner(vRow) is not { } vCharacter
            || (vHeld ?? KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vData)) is not { } vCostume
        )
        {
            Log.Warning($"Costume {iID} is passed over: it is unknown, or its slot holds no character.");
            return null;
        }

        vCostume.Parse(vRow);
        vCharacter.GiveCOSTUME(vCostume, bNew);
        return vCostume;
    }

    /// <summary>Opens the retry box unless the table is there and each of its rows names a character.</summary>
    private bool HasOwners([NotNullWhen(true)] JsonNode? vRows) =>
        PassOrRetry(vRows?.All(vRow => FindOwner(vRow) != null) == true, API_BEGIN_UPDATE);

    /// <summary>
    /// Changes the held costume of each row and recomputes its owner, so that a completion finds fresh stats.
    /// </summary>
    private void ChangeCostumes(IEnumerable<JsonNode> vRows, Action<KQ_CostumeItem, JsonNode> onChange)
    {
        foreach (var vRow in vRows)
        {
            if (
                FindOwner(vRow) is not { } vOwner
                || vOwner.GetCostume(KQ_JSONCtrl.GetLONG(vRow, "GUID")) is not { } vCostume
            )
            {
                continue;
            }

            onChange(vCostume, vRow);
            vCostume.UpdateSTATs();
            vOwner.PlaceCOSTUME(vCostume);
            vOwner.UpdateSTATs();
        }
    }
}
