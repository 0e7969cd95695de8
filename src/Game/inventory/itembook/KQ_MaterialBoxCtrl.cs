using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Game;

/// <summary>The tabs of the materials box.</summary>
public enum KQ_MaterialType
{
    all,
    mineral,
    boost,
    etc1,
    ancient,
    count,
}

/// <summary>Popup that lists the materials, keys and tickets that the player has.</summary>
public class KQ_MaterialBoxCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>The resources of each tab, in the order of the list. The tab "all" shows all of them.</summary>
    private static readonly IReadOnlyList<(KQ_MaterialType Tab, KQ_ResourceType[] Types)> ResourceGroups =
    [
        (KQ_MaterialType.mineral, [fire_halcon, ice_halcon, thunder_halcon, poison_halcon, dark_halcon, costume_stone]),
        (KQ_MaterialType.boost, [gold_boost, exp_boost, item_boost, suppress_boost]),
        (
            KQ_MaterialType.ancient,
            [
                ancient_bless,
                ancient_wreckage,
                ancient_soul,
                ancient_token,
                ancient_force,
                ancient_crystal,
                ancient_change_ticket,
            ]
        ),
        (KQ_MaterialType.etc1, [daily_key, arena_key, raid_key, kaya_key, Territory_key]),
        (KQ_MaterialType.etc1, [hp_potion, fame, mysterybox_key, RealTimeRaid_key, free_fight_buff_ticket]),
        (KQ_MaterialType.mineral, [ticket_B, ticket_C, ticket_P]),
    ];

    [Needed]
    public ListView m_vList = null!;

    /// <summary>Buttons of the tabs. The index is a <see cref="KQ_MaterialType"/>.</summary>
    [Needed]
    public SceneObject[] m_vTabObjs = [];

    private KQ_MaterialType m_eType;

    public void InitCtrl() => ResetCtrl();

    /// <summary>Called by the buttons of the tabs.</summary>
    public void RestTabs(SceneObject? vOBJ)
    {
        int iTab = Array.IndexOf(m_vTabObjs, vOBJ);
        if (iTab < 0 || (KQ_MaterialType)iTab == m_eType)
            return;

        m_eType = (KQ_MaterialType)iTab;
        ResetCtrl();
        m_vList.Scroll.ResetToStart();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetCtrl();

    /// <summary>
    /// Lists the resources of the selected tab. Resources that the player does not have are left out.
    /// </summary>
    public void ResetCtrl()
    {
        foreach (var (iTab, vTab) in m_vTabObjs.Index())
            vTab.Get<Button>()?.Chosen = (KQ_MaterialType)iTab == m_eType;

        var vResources = new List<KQ_ResourceData>();
        foreach (var (eTab, vTypes) in ResourceGroups)
        {
            if (m_eType != KQ_MaterialType.all && m_eType != eTab)
                continue;

            foreach (var eType in vTypes)
            {
                if (Account.GetResources(eType) > 0 && KQ_ResourceData.GetData(eType) is { } vResource)
                    vResources.Add(vResource);
            }
        }

        m_vList.Show(vResources, (KQ_MaterialBoxItemCtrl vRow, KQ_ResourceData vResource) =>
            ShowResource(vRow, vResource)
        );
    }

    public void OnCloseMaterialBox() => CurrentScreen?.OnCloseMaterialBox();

    private static void ShowResource(KQ_MaterialBoxItemCtrl vRow, KQ_ResourceData vResource)
    {
        int iAmount = (int)Math.Min(int.MaxValue, Account.GetResources(vResource.a_eType));
        vRow.ResetITEM(vResource.a_eType, vResource.a_eKind, iAmount, iHottimeCount: 0);

        bool isHalcon = vResource.a_eType is >= fire_halcon and <= dark_halcon;
        if (isHalcon)
            vRow.ResetMineral((KQ_MineralType)(vResource.a_eType - fire_halcon));
    }
}
