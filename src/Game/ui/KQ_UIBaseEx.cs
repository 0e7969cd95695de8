namespace Orvane.Game;

/// <summary>
/// The controller of a scene with units in 3D: it makes them, knows them by id, and is the only one that moves them on.
/// </summary>
public partial class KQ_UIBaseEx : KQ_UIBase
{
    private const int PlainBlend = 1;

    /// <summary>
    /// The units that the scene itself places. The place in this list gives the id, so gaps are allowed.
    /// </summary>
    public KQ_UnitBase?[]? m_vSceneUNITs;

    /// <summary>The controller of the 3D camera.</summary>
    public KQ_CameraCtrl? m_vCamera3D;

    /// <summary>What cutscenes move to move the camera.</summary>
    public SceneObject? m_v3DCameraHandle;

    /// <summary>The widgets that <see cref="ShowGameUIs"/> shows and hides.</summary>
    public SceneObject? m_vGameUIs;

    /// <summary>Further widgets that names keep clear of.</summary>
    public SceneObject?[]? m_vPanels;

    /// <summary>The parent of the units that are made.</summary>
    public SceneObject? m_vRoot3D;

    /// <summary>The parent of the effects that are made.</summary>
    public SceneObject? m_vFXs;

    /// <summary>Whether the scene has walkable ground to find paths on.</summary>
    public bool m_bHasNavMesh = true;

    /// <summary>How a unit without a spawn row enters; the cancel animation means that it simply is there.</summary>
    public int m_iSpawnAnimID = KQ_AnimatableUnit.m_iAnimCancel;

    /// <summary>The blend of that animation.</summary>
    public int m_iSpawnBlend = PlainBlend;

    // Queries draw random numbers as they walk it, and all players in a room must draw them for the same units.
    private readonly OrderedDictionary<int, KQ_UnitBase> m_dicUNIT = [];

    // Units spawn and die inside a pass, so a pass walks a copy. The list is kept, so that copying makes no garbage.
    private readonly List<KeyValuePair<int, KQ_UnitBase>> m_vWalk = [];

    /// <summary>The current screen, if it has units.</summary>
    public static KQ_UIBaseEx? a_vCurrent3D => a_vCurrentUI as KQ_UIBaseEx;

    public SceneObject? a_vGameUIs => m_vGameUIs;

    public SceneObject? a_v3DCameraHandle => m_v3DCameraHandle;

    public SceneObject? a_vRoot3D => m_vRoot3D;

    public KQ_CameraCtrl? a_vCamera3D => m_vCamera3D;

    public bool a_bHasNavMesh => m_bHasNavMesh;

    public OrderedDictionary<int, KQ_UnitBase> a_dicUNIT => m_dicUNIT;

    public KQ_UnitBase?[]? a_vSceneUNITs => m_vSceneUNITs;

    public virtual void InitSceneUnit()
    {
        for (var i = 0; i < m_vSceneUNITs?.Length; i++)
        {
            if (m_vSceneUNITs[i].OrNull() is { } vUnit)
            {
                var iID = KQ_Util.GetUnitBaseID(KQ_UnitType.Scene) + i;
                vUnit.m_eUnitTYPE = KQ_UnitType.Scene;
                vUnit.m_lUnitID = iID;
                vUnit.RegUNIT(iID);
            }
        }
    }

    public virtual void ShowGameUIs(bool bShow) => m_vGameUIs.OrNull()?.SetActive(bShow);

    /// <summary>
    /// Makes the record's model and registers its unit; an id of 0 asks for a free one. None without such a model.
    /// </summary>
    public virtual KQ_UnitBase? CreateUnit(
        KQ_UnitBaseDB? vDB,
        KQ_SpawnData? vSpawn,
        KQ_UnitType eUnitTYPE,
        Vector3 vBasePOS,
        Vector3 vPOS,
        Vector3 vROT,
        bool bDoSpawnANI,
        int iInstID
    )
    {
        if (
            vDB == null
            || CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(vDB.a_strModel), m_vRoot3D).OrNull() is not { } vOBJ
        )
        {
            return null;
        }

        if (vOBJ.Find<KQ_UnitBase>(alsoInactive: true).OrNull() is not { } vUnit)
        {
            vOBJ.Destroy();
            return null;
        }

        var (iAnimID, iBlend) = bDoSpawnANI
            ? (vSpawn?.a_iSpawnAnimID ?? m_iSpawnAnimID, vSpawn?.a_iSpawnBlend ?? m_iSpawnBlend)
            : (KQ_AnimatableUnit.m_iAnimCancel, PlainBlend);
        vUnit.m_eUnitTYPE = eUnitTYPE;
        vUnit.m_vROOT = vOBJ;
        vUnit.ResetDB(vDB, vSpawn, vBasePOS, vPOS, vROT, iAnimID, iBlend);
        vUnit.RegUNIT(iInstID);
        if (vUnit is KQ_CharacterCtrl)
            SpawnPool.KeepFor(vUnit.Owner, 2);

        return vUnit;
    }

    public virtual SceneObject? CreateOBJ(SceneObject? vOBJ, SceneObject? vParent) =>
        vOBJ.OrNull()?.Clone(vParent.OrNull());

    public virtual SceneObject? CreateFX(string? strPath) => CreateFX(KQ_ResMGR.a_inst.Load<SceneObject>(strPath));

    public virtual SceneObject? CreateFX(SceneObject? vOBJ) => CreateOBJ(vOBJ, m_vFXs);

    /// <summary>The first free id from the kind's base upwards.</summary>
    public virtual int GenUnitID(KQ_UnitType eUnitType)
    {
        var iID = KQ_Util.GetUnitBaseID(eUnitType);
        while (m_dicUNIT.ContainsKey(iID))
            iID++;

        return iID;
    }

    /// <summary>
    /// Answers the id used. Whoever held it is dropped without being told. Units call this; others call the unit's own.
    /// </summary>
    public virtual int RegUNIT(KQ_UnitBase? vUnit, int iInstID)
    {
        if (!vUnit.Exists())
            return 0;

        if (iInstID < 1)
            iInstID = GenUnitID(vUnit.m_eUnitTYPE);
        else
            UnRegUNIT(iInstID);

        m_dicUNIT[iInstID] = vUnit;
        return iInstID;
    }

    public virtual void UnRegUNIT(int iInstID) => m_dicUNIT.Remove(iInstID);

    public virtual void MoveUNIT(KQ_AnimatableUnit? vUNIT, KQ_AnimatableUnit? vGOAL)
    {
        if (vUNIT.Exists() && vGOAL.Exists())
            vUNIT.RunTO(vGOAL);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitSceneUnit();
    }

    protected override void OnFixedFrame()
    {
        base.OnFixedFrame();
        RunPass(nameof(KQ_UnitBase.OnFixedUPDATE), static vUnit => vUnit.OnFixedUPDATE());
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        RunPass(nameof(KQ_UnitBase.OnPreUPDATE), static vUnit => vUnit.OnPreUPDATE());
        RunPass(nameof(KQ_UnitBase.OnUPDATE), static vUnit => vUnit.OnUPDATE());
        RunPass(nameof(KQ_UnitBase.OnPostUPDATE), static vUnit => vUnit.OnPostUPDATE());
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        RunPass(nameof(KQ_UnitBase.OnLateUPDATE), static vUnit => vUnit.OnLateUPDATE());
    }

    /// <summary>
    /// A unit that leaves during the pass is not visited any more; one that comes joins the next pass.
    /// </summary>
    private void RunPass(string strPass, Action<KQ_UnitBase> vVisit)
    {
        m_vWalk.Clear();
        m_vWalk.AddRange(m_dicUNIT);
        foreach (var (iID, vUnit) in m_vWalk)
        {
            if (!vUnit.Exists() || !m_dicUNIT.TryGetValue(iID, out var vHolder) || vHolder != vUnit)
                continue;

            try
            {
                vVisit(vUnit);
            }
            catch (Exception vFailure)
            {
                Log.Error($"{strPass} of {vUnit} failed", vFailure);
            }
        }
    }
}
