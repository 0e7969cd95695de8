namespace Orvane.Game;

// A spawn row places at most one living monster, whose id follows from the row's.
public partial class KQ_PlayUI
{
    // The monsters that are waiting out their delay, each with what a room has said of it.
    private readonly Dictionary<int, CC_UNIT_DATA?> m_dicSpawnDATA = [];

    private long m_lLastSpawnFrame = -1;

    private static int FirstMonsterID => KQ_Util.GetUnitBaseID(KQ_UnitType.None);

    /// <summary>A monster that is still to come counts as alive, or its wave would count as wiped out.</summary>
    public override bool ExistsAliveUnit(int iGroupID)
    {
        foreach (var iInstID in m_dicSpawnDATA.Keys)
        {
            if (
                iGroupID == 0
                || Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iInstID - FirstMonsterID)?.a_iGroupID == iGroupID
            )
            {
                return true;
            }
        }

        return base.ExistsAliveUnit(iGroupID);
    }

    public void SpawnUnit(KQ_ActionUnit vAction, KQ_OBJBase? vHost)
    {
        if (a_bUseNET)
            KQ_Util.RandomSeed(vAction.a_iSEED);

        foreach (var iGroup in vAction.a_vGroups)
            Array.ForEach(Pick(iGroup), vSpawn => SpawnUnit(vSpawn, PositionOf(vHost)));
    }

    /// <summary>In a room the monster is only announced, and comes when the record returns.</summary>
    public void SpawnUnit(KQ_SpawnData vSpawn, Vector3 vHostPOS)
    {
        var iInstID = FirstMonsterID + vSpawn.a_iID;
        if (
            UnitOf(vSpawn) is not { } vRow
            || FindUnit<KQ_UnitBase>(iInstID).Exists()
            || m_dicSpawnDATA.ContainsKey(iInstID)
        )
        {
            return;
        }

        var vDB = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(vRow);
        var vPOS = vSpawn.PickPOS(vHostPOS);
        if (!a_bUseNET)
        {
            DoSpawnUnit(vSpawn, vDB, vPOS, vPOS, iInstID, vSpawn.a_fSpawnDelay, null);
            return;
        }

        var vDATA = new CC_UNIT_DATA
        {
            m_iHP = vDB.GetSTAT(KQ_StatType.HP) + vDB.GetSTAT(KQ_StatType.ExtraHP),
            m_lEXP = vDB.a_lEXP,
            m_lHostID = Account.a_lSerialNO,
        };
        (vDATA.m_fPosX, vDATA.m_fPosY, vDATA.m_fPosZ) = (vPOS.X, vPOS.Y, vPOS.Z);
        (vDATA.m_fRotX, vDATA.m_fRotY, vDATA.m_fRotZ) = (
            vSpawn.a_vSpawnROT.X,
            vSpawn.a_vSpawnROT.Y,
            vSpawn.a_vSpawnROT.Z
        );
        SendCC_UNIT(vDATA, vPOS, iInstID, vSpawn.a_iID, vSpawn.a_fSpawnDelay, bDeleted: false);
        (Mode as LiveRaidMode)?.OnSpawn(vSpawn);
    }

    public void DoSpawnUnit(
        KQ_SpawnData vSpawn,
        KQ_UnitBaseDB vDB,
        Vector3 vBasePOS,
        Vector3 vPOS,
        int iInstID,
        float fDelay,
        CC_UNIT_DATA? vDATA
    )
    {
        if (fDelay <= 0)
            SpawnUNIT(vSpawn, vDB, vBasePOS, vPOS, iInstID, vDATA);
        else if (RegSpawnDATA(iInstID, vDATA))
            Start(SpawnLater(vSpawn, vDB, vBasePOS, vPOS, iInstID, fDelay));
    }

    /// <summary>False when it was pending already; it then takes the newer record.</summary>
    public bool RegSpawnDATA(int iInstID, CC_UNIT_DATA? vDATA)
    {
        var bNew = !m_dicSpawnDATA.ContainsKey(iInstID);
        m_dicSpawnDATA[iInstID] = vDATA;
        return bNew;
    }

    public void UnRegSpawnDATA(int iInstID) => m_dicSpawnDATA.Remove(iInstID);

    public KQ_UnitBase? SpawnUNIT(
        KQ_SpawnData vSpawn,
        KQ_UnitBaseDB vDB,
        Vector3 vBasePOS,
        Vector3 vPOS,
        int iInstID,
        CC_UNIT_DATA? vDATA
    )
    {
        var vUnit = CreateUnit(
            vDB,
            vSpawn,
            KQ_UnitType.None,
            vBasePOS,
            vPOS,
            vSpawn.a_vSpawnROT,
            !a_bUseNET || a_bOBJReady,
            iInstID
        );
        if (!vUnit.Exists())
            return null;

        vUnit.m_lUnitID = vUnit.a_iID;
        if (vDATA != null)
        {
            vUnit.OnCC_UNIT_DATA(vDATA, false);
            vUnit.SetHP(vDATA.m_iHP);
        }

        a_vGamePanel.OrNull()?.ResetUnitGaugeHP(vUnit, vDB.a_strNameKey, vSpawn.a_iGaugeHP);
        return vUnit;
    }

    private IEnumerator SpawnLater(
        KQ_SpawnData vSpawn,
        KQ_UnitBaseDB vDB,
        Vector3 vBasePOS,
        Vector3 vPOS,
        int iInstID,
        float fDelay
    )
    {
        // PERF: one a frame, since a whole wave at once would be felt as a stutter.
        while (fDelay > 0 || m_lLastSpawnFrame == Time.Frame)
        {
            yield return null;
            fDelay -= a_bCanPlay ? Time.Delta : 0;
        }

        m_lLastSpawnFrame = Time.Frame;
        if (m_dicSpawnDATA.TryGetValue(iInstID, out var vDATA))
        {
            SpawnUNIT(vSpawn, vDB, vBasePOS, vPOS, iInstID, vDATA).OrNull()?.SendCC_UNIT(false, false);
            UnRegSpawnDATA(iInstID);
        }
    }
}
