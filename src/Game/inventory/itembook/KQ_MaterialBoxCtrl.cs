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

/// <summary>The materials that the account holds.</summary>
public class KQ_MaterialBoxCtrl : KQ_SimpleComp, ILiveView
{
    private static readonly IReadOnlyList<(KQ_MaterialType Tab, KQ_ResourceType[] Types)> Shelves =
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

    /// <summary>By <see cref="KQ_MaterialType"/>.</summary>
    [Needed]
    public SceneObject[] m_vTabObjs = [];

    private KQ_MaterialType m_eType;

    public void InitCtrl() => ResetCtrl();

    public void RestTabs(SceneObject? vOBJ)
    {
        if (Array.IndexOf(m_vTabObjs, vOBJ) is not (>= 0 and var iTab) || (KQ_MaterialType)iTab == m_eType)
            return;

        m_eType = (KQ_MaterialType)iTab;
        ResetCtrl();
        m_vList.Scroll.ResetToStart();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetCtrl();

    public void ResetCtrl()
    {
        foreach (var (iTab, vTab) in m_vTabObjs.Index())
            vTab.Get<Button>()?.Chosen = (KQ_MaterialType)iTab == m_eType;

        var vAccount = Account;
        var vHeld = Shelves
            .Where(vShelf => m_eType == KQ_MaterialType.all || vShelf.Tab == m_eType)
            .SelectMany(vShelf => vShelf.Types)
            .Where(eType => vAccount.GetResources(eType) > 0)
            .Select(KQ_ResourceData.GetData)
            .OfType<KQ_ResourceData>();
        m_vList.Show(vHeld, (KQ_MaterialBoxItemCtrl vRow, KQ_ResourceData vData) =>
        {
            vRow.ResetITEM(
                vData.a_eType,
                vData.a_eKind,
                (int)Math.Min(int.MaxValue, vAccount.GetResources(vData.a_eType)),
                0
            );
            if (vData.a_eType is >= fire_halcon and <= dark_halcon)
                vRow.ResetMineral((KQ_MineralType)(vData.a_eType - fire_halcon));
        });
    }

    public void OnCloseMaterialBox() => CurrentScreen?.OnCloseMaterialBox();
}
