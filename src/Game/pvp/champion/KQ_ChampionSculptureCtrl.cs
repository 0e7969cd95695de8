namespace Orvane.Game;

/// <summary>The arena's champion in stone, on the town's fountain. It asks again whenever the ranking has been made anew.</summary>
public class KQ_ChampionSculptureCtrl : KQ_Component
{
    /// <summary>What a click meets. It is enabled only while a figure stands.</summary>
    [Needed] public Volume m_vSculptureCapsuleCollider = null!;

    /// <summary>What the whole figure is made of.</summary>
    [Needed] public Material m_vStone = null!;

    /// <summary>Carries the title and the name.</summary>
    [Needed] public SceneObject m_vPlate = null!;

    [Needed] public Label m_vName = null!;

    private const float ShortestPause = 10;

    private bool m_bRefreshFlag = true;
    private bool m_bUseChampion = true;
    private KQ_CharacterCtrl? m_vChampionCtrl;

    public bool a_bSculptureColliderEnable { set => m_vSculptureCapsuleCollider.Enabled = value; }

    /// <summary>The last header named another champion than the one who stands here.</summary>
    public bool canParseRemain { get; private set; }

    public byte a_btGameDB { get; private set; }

    public long a_lCharNo { get; private set; }

    public long a_lEXP { get; private set; }

    public float a_fRefreshTime { get; private set; }

    public string a_strName { get; private set; } = "";

    public string a_strGuildName { get; private set; } = "";

    public int a_iGuildSymbol { get; private set; } = -1;

    public KQ_ClassType a_eClassType { get; private set; }

    public KQ_GearItem?[] a_vGEARs { get; private set; } = [];

    public bool UseChampionCtrl() => m_bUseChampion;

    public void ResetSculpture(bool bUse) => (m_bUseChampion, a_bSculptureColliderEnable) = (bUse, false);

    public void ParseHeader(JsonNode vRow)
    {
        // An unchanged champion too has a next ranking to wait for.
        (a_fRefreshTime, m_bRefreshFlag) = (Math.Max(ShortestPause, KQ_JSONCtrl.GetINT(vRow, "Rank Second")), false);
        var lCharNo = KQ_JSONCtrl.GetLONG(vRow, "Char No");
        canParseRemain = lCharNo != a_lCharNo;
        (a_lCharNo, a_strName, a_btGameDB) = (lCharNo, KQ_JSONCtrl.Get(vRow, "NickName", ""), KQ_JSONCtrl.GetBYTE(vRow, "GameDB"));
    }

    public bool ParseRemain(JsonNode vReply)
    {
        if (vReply.Rows("table0") is not [var vHead, ..])
            return false;

        (a_lEXP, a_eClassType) = (KQ_JSONCtrl.GetLONG(vHead, "EXP"), (KQ_ClassType)KQ_JSONCtrl.GetBYTE(vHead, "CLASS ID"));
        (a_strGuildName, a_iGuildSymbol) = (KQ_JSONCtrl.Get(vHead, "Guild Name", ""), KQ_JSONCtrl.GetINT(vHead, "Guild Symbol", -1));
        a_vGEARs = [.. vReply.Rows("table1").Select(KQ_AccountCtrl.ReadFriendGear)];
        return a_vGEARs.Length > 0;
    }

    /// <summary>Dresses the figure and turns it to stone, in the place of the one before.</summary>
    public void ResetChampionSculture(KQ_CharacterCtrl? vChar, KQ_CharacterDB vRecord, float fScale, float fDockingPOS)
    {
        if (!vChar.Exists())
            return;

        m_vChampionCtrl.OrNone()?.Owner.Destroy();
        m_vChampionCtrl = vChar;
        vChar.a_iHP = 1;
        Array.ForEach(a_vGEARs, vGear => vRecord.EquipGEAR(vGear));
        for (var ePart = KQ_MeshPart.weapon; ePart < KQ_MeshPart.count; ePart++)
            vChar.ResetMeshPart((byte)ePart, vRecord.GetGearItem(ePart)?.a_vItemData?.a_strMeshPack, null);

        foreach (var vView in vChar.Owner.FindAll<View>())
            vView.Materials = [.. vView.Materials.Select(_ => m_vStone)];

        vChar.Owner.Get<Animator>().OrNone()?.Speed = 0;
        vChar.ResetSCALE(fScale);
        m_vPlate.LocalPosition = Vector3.UnitY * (vChar.a_fHeight + fDockingPOS);
        m_vPlate.Rotation = Quaternion.Identity;
        m_vPlate.SetActive(true);
        m_vName.Text = a_strName;
        a_bSculptureColliderEnable = true;
    }

    /// <summary>A hit offers the champion's blessing.</summary>
    public bool HitTest(Ray vRay)
    {
        if (!m_vSculptureCapsuleCollider.Enabled || !m_vSculptureCapsuleCollider.Cast(vRay, float.PositiveInfinity, out _))
            return false;

        KQ_UIBase.a_vCurrentUI.OrNone()?.OnOpenSculptureExplanCTRL(CreateEventDelegate(this, nameof(TryCallAPI)));
        return true;
    }

    public void TryCallAPI() => Start(KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.DoAPI_SAVE_BUFFS((int)KQ_BuffID.GodOfFight, null));

    protected override void OnFrame()
    {
        base.OnFrame();
        if (a_fRefreshTime > 0)
            a_fRefreshTime -= Time.Delta;
        else if (!m_bRefreshFlag && KQ_UIBase.a_vCurrentUI.OrNone() is KQ_SquareUI vTown)
        {
            m_bRefreshFlag = true;
            Start(vTown.LoadChampion(null));
        }
    }
}

public partial class KQ_AccountCtrl
{
    private static KQ_ChampionSculptureCtrl? Statue => (KQ_UIBase.a_vCurrentUI.OrNone() as KQ_SquareUI)?.a_vChampionCTRL.OrNone();

    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION(SceneObject? vWaitUI, Callback? onLoaded) =>
        LoadForStatue(STEP.API_LOAD_ARENA_CHAMPION, vWaitUI, onLoaded, m_strGameDB);

    public IEnumerator DoAPI_LOAD_ARENA_CHAMPION_INFO(string strGameDB, long lCharNo, SceneObject? vWaitUI, Callback? onLoaded) =>
        LoadForStatue(STEP.API_LOAD_ARENA_CHAMPION_INFO, vWaitUI, onLoaded, strGameDB, lCharNo);

    public virtual void OnAPI_LOAD_ARENA_CHAMPION(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Apply(vReply =>
        {
            if (vReply.Rows("table0") is [var vRow, ..])
                Statue?.ParseHeader(vRow);
        });

    public virtual void OnAPI_LOAD_ARENA_CHAMPION_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).RefuseSilently().Apply(vReply => Statue?.ParseRemain(vReply));

    private IEnumerator LoadForStatue(STEP eSTEP, SceneObject? vWaitUI, Callback? onLoaded, params object?[] vValues)
    {
        yield return LoadStepFromAPI(eSTEP, vWaitUI, vValues);
        if (!m_bAPIResultFail)
            ExecDelegate(onLoaded);
    }
}
