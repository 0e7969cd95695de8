namespace Orvane.Game;

/// <summary>The sets round their passives: one category until a passive is open, and from then on all four.</summary>
public class AncientMap : KQ_SimpleComp
{
    [Needed]
    public SceneObject m_vPast = null!,
        m_vAfter = null!;

    [Needed]
    public AncientRing m_vPastRing = null!;

    /// <summary>By category.</summary>
    public AncientRing[] m_vRings = [];

    /// <summary>Those of the categories and then the final one.</summary>
    public AncientNode[] m_vAncientPassiveICONs = [];

    /// <summary>That of the shown category and the final one.</summary>
    public AncientNode[] m_vPastAncientPassiveICONs = [];

    public SceneObject[] m_vFinalglowTweenPosition = [];

    public static int GetPointIndex(KQ_InfluenceType eCategory, int iPosition) =>
        ((int)eCategory - 1) * AncientSets.InACategory + iPosition;

    /// <param name="ePassive">The chosen passive; none on the page on which a set is chosen.</param>
    public void Show(KQ_CharacterDB vCharacter, KQ_InfluenceType eCategory, int iPosition, KQ_InfluenceType? ePassive)
    {
        bool bAfter = vCharacter.a_eAncientPassive != KQ_AncientPassiveFlag.none;
        m_vPast.SetActive(!bAfter);
        m_vAfter.SetActive(bAfter);
        if (bAfter)
            CheckAfterPage(vCharacter, eCategory, iPosition, ePassive);
        else
            CheckPastPage(vCharacter, eCategory, iPosition, ePassive);
    }

    /// <summary>Sends light along the lines of the view that is shown, and answers where it meets.</summary>
    public Vector3 GlowTowards(KQ_InfluenceType ePassive)
    {
        var vRing =
            ePassive == KQ_InfluenceType.Final ? null
            : m_vPast.Active ? m_vPastRing
            : m_vRings[(int)ePassive - 1];
        foreach (var vGlow in vRing?.m_vCategoryglowTweenPosition ?? m_vFinalglowTweenPosition)
            vGlow.SetActive(true);

        return (m_vPast.Active ? m_vPastAncientPassiveICONs[0] : m_vAncientPassiveICONs[(int)ePassive - 1])
            .Owner
            .Position;
    }

    private void CheckPastPage(
        KQ_CharacterDB vCharacter,
        KQ_InfluenceType eCategory,
        int iPosition,
        KQ_InfluenceType? ePassive
    )
    {
        m_vPastRing.Show(vCharacter, eCategory, 0, iPosition, ePassive == null);
        m_vPastAncientPassiveICONs[0].CheckPassiveICON(vCharacter, eCategory, ePassive);
        m_vPastAncientPassiveICONs[1].CheckPassiveICON(vCharacter, KQ_InfluenceType.Final, ePassive);
    }

    private void CheckAfterPage(
        KQ_CharacterDB vCharacter,
        KQ_InfluenceType eCategory,
        int iPosition,
        KQ_InfluenceType? ePassive
    )
    {
        for (var eRing = KQ_InfluenceType.Andarasa; eRing < KQ_InfluenceType.Count; eRing++)
        {
            int iChosen = eRing == eCategory ? iPosition : -1;
            m_vRings[(int)eRing - 1].Show(vCharacter, eRing, GetPointIndex(eRing, 0), iChosen, ePassive == null);
        }

        foreach (var (i, vIcon) in m_vAncientPassiveICONs.Index())
            vIcon.CheckPassiveICON(vCharacter, (KQ_InfluenceType)(i + 1), ePassive);
    }
}

/// <summary>A category on the map.</summary>
public class AncientRing : KQ_SimpleComp
{
    [Needed]
    public LocalizedLabel m_vName = null!;

    /// <summary>There is room for the names of its sets, which stand nowhere else.</summary>
    public bool m_bNamesSets;

    /// <summary>By position: the sets, the lines that they light, and the glows that run along those.</summary>
    public AncientNode[] m_vAncientCategoryGroupICONs = [];

    public Sprite[] m_vLines = [];
    public SceneObject[] m_vCategoryglowTweenPosition = [];

    public void Show(KQ_CharacterDB vCharacter, KQ_InfluenceType eCategory, int iFirstIndex, int iChosen, bool bOwnPage)
    {
        ResetLocalizeKEY(m_vName, AncientSets.CategoryKey(eCategory));
        foreach (var (i, iGroupID) in AncientSets.IDsOf(vCharacter, eCategory).Index())
        {
            var vForce = vCharacter.AncientOrEmpty(iGroupID);
            var vIcon = m_vAncientCategoryGroupICONs[i];
            vIcon.a_iIndex = iFirstIndex + i;
            vIcon.ShowSet(vForce, (KQ_ElementType)i, bOwnPage, i == iChosen);
            vIcon.m_vTip.Text = m_bNamesSets ? AncientSets.GetAncientNameKEY(eCategory, i) : "";
            m_vLines[i].Owner.SetActive(vForce.a_bLiberate);
            m_vLines[i].Colour = AncientSets.ColourOf((KQ_ElementType)i);
        }
    }
}

/// <summary>
/// A set or a passive on the map. Each kind takes taps on its own page; on the other it is faint until it is open.
/// </summary>
public class AncientNode : KQ_IndexCtrl
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Sprite m_vIcon = null!,
        m_vAncientNewPoint = null!;

    [Needed]
    public SceneObject m_vSelected = null!,
        m_vApplied = null!;

    [Needed]
    public Tooltip m_vTip = null!;

    /// <summary>The look of what is not open.</summary>
    public Material? m_vElementMat;

    /// <summary>By <see cref="KQ_NewPointColorType"/>.</summary>
    public Colour[] m_vAncientNewPointColor = [];

    private bool m_bPassive;

    public enum KQ_NewPointColorType
    {
        item_color,
        Resources_color,
        Liberate_color,
    }

    /// <summary>What the player can do for a set now, if anything.</summary>
    public static KQ_NewPointColorType? ResourcesNewPoint(KQ_AncientForce vForce)
    {
        var vAccount = Account;
        if (vForce.a_bLiberate || AncientSets.FindLiberationCosts(vForce.a_iSetGroupID) is not { } vCosts)
            return null;

        if (
            vCosts
                .a_eMaterialIDs.Where((eType, i) => vForce.GetMissingAmount(i) > 0 && vAccount.GetResources(eType) > 0)
                .Any()
        )
        {
            return KQ_NewPointColorType.Resources_color;
        }

        return LiberateNewPoint(vForce, vCosts) ? KQ_NewPointColorType.Liberate_color : null;
    }

    public static bool LiberateNewPoint(KQ_AncientForce vForce, KQ_AncientSkillLiberateData vCosts) =>
        vForce.CanBeLiberated() && Account.a_lGold >= vCosts.a_lLiberateCost;

    public void ShowSet(KQ_AncientForce vForce, KQ_ElementType eElement, bool bOwnPage, bool bChosen)
    {
        CheckSubPageSprite(KQ_ResMGR.GetElementIconName(eElement), vForce.a_bLiberate, bOwnPage, bChosen);
        m_vApplied.SetActive(vForce.a_bApplying);
        var eMark = bOwnPage ? ResourcesNewPoint(vForce) : null;
        m_vAncientNewPoint.Owner.SetActive(eMark != null);
        m_vAncientNewPoint.Colour = m_vAncientNewPointColor[(int)(eMark ?? 0)];
    }

    public void CheckPassiveICON(KQ_CharacterDB vCharacter, KQ_InfluenceType ePassive, KQ_InfluenceType? eChosen)
    {
        (m_bPassive, a_iIndex) = (true, (int)ePassive);
        string strIcon = KQ_AncientForceSkillCtrl.GetSkillICONName(a_iIndex);
        CheckSubPageSprite(strIcon, vCharacter.IsAncientPassive(ePassive), eChosen != null, eChosen == ePassive);
    }

    public void OnNodeClick()
    {
        if (m_bPassive)
            KQ_AncientForceUI.Current?.OnPassiveClick(this);
        else
            KQ_AncientForceUI.Current?.OnPointClick(this);
    }

    private void CheckSubPageSprite(string strIcon, bool bOpen, bool bOwnPage, bool bChosen)
    {
        (m_vIcon.SpriteName, m_vIcon.Material, m_vIcon.Alpha) = (
            strIcon,
            bOpen ? null : m_vElementMat,
            bOpen || bOwnPage ? 1 : 0.3f
        );
        m_vButton.Usable = bOwnPage;
        m_vButton.Chosen = bOwnPage && bChosen;
        m_vSelected.SetActive(m_vButton.Chosen);
    }
}
