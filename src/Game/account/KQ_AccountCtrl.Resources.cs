using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private const int HalconCount = dark_halcon - fire_halcon + 1;

    private readonly Dictionary<KQ_ResourceType, DateTime> m_vKeyChargeTime = [];
    private readonly OrderedDictionary<KQ_ResourceType, long> m_vResources = [];

    internal OrderedDictionary<KQ_ResourceType, long> a_dicResources => m_vResources;

    public long a_lGold
    {
        get => GetResources(gold);
        set => SetResources(gold, value);
    }

    public long a_lOdin
    {
        get => GetResources(odin);
        set => SetResources(odin, value);
    }

    public int a_iFriendshipPoint
    {
        get => (int)GetResources(friendship);
        set => SetResources(friendship, value);
    }

    public long a_lFame
    {
        get => GetResources(fame);
        set => SetResources(fame, value);
    }

    public long a_lCostumeUpgradeStone
    {
        get => GetResources(costume_stone);
        set => SetResources(costume_stone, value);
    }

    public int a_iBoostGOLDPoint
    {
        get => (int)GetResources(gold_boost);
        set => SetResources(gold_boost, value);
    }

    public int a_iBoostEXPPoint
    {
        get => (int)GetResources(exp_boost);
        set => SetResources(exp_boost, value);
    }

    public int a_iBoostITEMPoint
    {
        get => (int)GetResources(item_boost);
        set => SetResources(item_boost, value);
    }

    public int a_iBoostSUPPRESSIONPoint
    {
        get => (int)GetResources(suppress_boost);
        set => SetResources(suppress_boost, value);
    }

    public long a_lAdventurePoint
    {
        get => GetResources(adv_point);
        set => SetResources(adv_point, value);
    }

    public long a_lSuppressionPoint
    {
        get => GetResources(supp_point);
        set => SetResources(supp_point, value);
    }

    public int a_iHPPotion
    {
        get => (int)GetResources(hp_potion);
        set => SetResources(hp_potion, value);
    }

    public long a_lAncientTicket
    {
        get => GetResources(ancient_change_ticket);
        set => SetResources(ancient_change_ticket, value);
    }

    public long a_lFreeFightBuffTicket
    {
        get => GetResources(free_fight_buff_ticket);
        set => SetResources(free_fight_buff_ticket, value);
    }

    public long GetResources(KQ_ResourceType eType) => m_vResources.GetValueOrDefault(eType);

    public void SetResources(KQ_ResourceType eType, long lValue)
    {
        // What a ticket or a key brings lies over the window that starts a run.
        if (eType is odin or suppress_boost or mysterybox_key && lValue < GetResources(eType))
            MisclickGuard.NotePayment();

        m_vResources[eType] = lValue;
    }

    public void AddResources(KQ_ResourceType eType, long lValue) => SetResources(eType, GetResources(eType) + lValue);

    /// <summary>
    /// Gives one charge, whose period the caller has seen pass; the daily and territory keys refill at once.
    /// </summary>
    /// <param name="dtDue">When that period ended, if not just now.</param>
    public void ChargeResource(KQ_ResourceType eType, DateTime? dtDue = null)
    {
        if (eType is not (daily_key or Territory_key) || !m_vResources.ContainsKey(eType))
            AddResources(eType, 1);
        else if (KQ_ResourceData.GetData(eType) is { } vData)
            SetResources(eType, vData.a_iCountMAX);

        m_vKeyChargeTime[eType] = dtDue ?? GetServerDateNow();
    }

    /// <summary>
    /// When the running charge period began; the latest date for what was never charged, so that none ever ends.
    /// </summary>
    public DateTime GetResourceChargeTime(KQ_ResourceType eType) =>
        m_vKeyChargeTime.GetValueOrDefault(eType, DateTime.MaxValue);

    public void CheckResourceMission(KQ_ResourceType eType, long lValue)
    {
        if (eType is >= fire_halcon and <= dark_halcon)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.earn_halcon, (int)lValue);
    }

    public virtual int GetMineral(KQ_MineralType eType) => GetOfGroup(fire_halcon, costume_stone, (int)eType);

    public virtual int GetElementalHalcon(KQ_ElementType eType) => GetOfGroup(fire_halcon, dark_halcon, (int)eType);

    public virtual int GetBoost(KQ_BoostType eType) => GetOfGroup(gold_boost, suppress_boost, (int)eType);

    public virtual int GetAncientResources(KQ_AncientResourcesType eType) =>
        GetOfGroup(ancient_bless, ancient_change_ticket, (int)eType);

    public virtual int GetKey(KQ_KeyType eType) => GetOfGroup(daily_key, Plunder_key, (int)eType);

    /// <summary>Applies the resource rows of a reply and tells the missions what was earned.</summary>
    /// <param name="bAdd">The rows hold what was gained, not the new amounts.</param>
    public void OnAPI_RESOURCE_UPDATE(
        JsonNode? vRESULT,
        bool bERROR = false,
        string? strERROR = null,
        bool bAdd = false
    )
    {
        if (vRESULT is not { Count: > 0 })
            return;

        var lGoldBefore = a_lGold;
        Span<int> vHalconsBefore = stackalloc int[HalconCount];
        for (var i = 0; i < HalconCount; i++)
            vHalconsBefore[i] = GetElementalHalcon((KQ_ElementType)i);

        foreach (var vRow in vRESULT)
            ReadResource((KQ_ResourceType)(int)KQ_JSONCtrl.GetLONG(vRow, m_strResourceTypeKEY), vRow, bAdd);

        ReportEarnings(lGoldBefore, vHalconsBefore);
    }

    private void ReportEarnings(long lGoldBefore, ReadOnlySpan<int> vHalconsBefore)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (a_lGold > lGoldBefore)
        {
            vMissions.AddMissionValue(
                KQ_MissionConditionType.earn_gold,
                (int)Math.Min(a_lGold - lGoldBefore, int.MaxValue)
            );
        }

        var iHalcons = 0;
        for (var i = 0; i < HalconCount; i++)
            iHalcons += Math.Max(0, GetElementalHalcon((KQ_ElementType)i) - vHalconsBefore[i]);

        if (iHalcons > 0)
            vMissions.AddMissionValue(KQ_MissionConditionType.earn_halcon, iHalcons);

        vMissions.ProgressMission();
    }

    private void ReadResource(KQ_ResourceType eType, JsonNode vRow, bool bAdd)
    {
        var lHeld = GetResources(eType);
        SetResources(
            eType,
            bAdd
                ? lHeld + KQ_JSONCtrl.GetLONG(vRow, m_strResourceCountKEY)
                : KQ_JSONCtrl.GetLONG(vRow, m_strResourceCountKEY, lHeld)
        );
        m_vKeyChargeTime[eType] = KQ_JSONCtrl.GetDateTime(vRow, m_strResourceTimeKEY);
    }

    private int GetOfGroup(KQ_ResourceType eFirst, KQ_ResourceType eLast, int iIndex) =>
        iIndex >= 0 && iIndex <= eLast - eFirst ? (int)GetResources(eFirst + iIndex) : 0;
}
