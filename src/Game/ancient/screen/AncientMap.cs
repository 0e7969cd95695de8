namespace Orvane.Game;

/// <summary>
/// Map of all ancient sets and passive skills. Until the player has unlocked a passive skill, it only shows the lineage
/// of the selected set.
/// </summary>
public class AncientMap : KQ_SimpleComp
{
    /// <summary>Parent of the map with one lineage.</summary>
    [Needed]
    public SceneObject m_vPast = null!;

    /// <summary>Parent of the map with all lineages.</summary>
    [Needed]
    public SceneObject m_vAfter = null!;

    /// <summary>The only lineage of the small map.</summary>
    [Needed]
    public AncientRing m_vPastRing = null!;

    /// <summary>Lineages of the complete map. The index is the <see cref="KQ_InfluenceType"/> minus 1.</summary>
    public AncientRing[] m_vRings = [];

    /// <summary>Passive skills on the complete map: those of the lineages, and then the final one.</summary>
    public AncientNode[] m_vAncientPassiveICONs = [];

    /// <summary>Passive skills on the small map: [0] that of the lineage, [1] the final one.</summary>
    public AncientNode[] m_vPastAncientPassiveICONs = [];

    /// <summary>Lights that move to the final passive skill when it is unlocked.</summary>
    public SceneObject[] m_vFinalglowTweenPosition = [];

    /// <summary>Returns the index of a set among the twenty sets of the map.</summary>
    public static int GetPointIndex(KQ_InfluenceType eCategory, int iPosition) =>
        ((int)eCategory - 1) * AncientSets.SetsPerLineage + iPosition;

    /// <summary>Shows which skills are unlocked, and which one is selected.</summary>
    /// <param name="eCategory">Lineage of the selected set.</param>
    /// <param name="iPosition">Element of the selected set.</param>
    /// <param name="ePassive">The selected passive skill. Null if the player selects a set here.</param>
    public void Show(KQ_CharacterDB vCharacter, KQ_InfluenceType eCategory, int iPosition, KQ_InfluenceType? ePassive)
    {
        var isComplete = vCharacter.a_eAncientPassive != KQ_AncientPassiveFlag.none;
        m_vPast.SetActive(!isComplete);
        m_vAfter.SetActive(isComplete);
        if (isComplete)
            CheckAfterPage(vCharacter, eCategory, iPosition, ePassive);
        else
            CheckPastPage(vCharacter, eCategory, iPosition, ePassive);
    }

    /// <summary>
    /// Lets lights move to a passive skill that was unlocked. Returns the position of the skill, so that the caller can
    /// play an effect there.
    /// </summary>
    public Vector3 PlayLightsTo(KQ_InfluenceType ePassive)
    {
        foreach (var vLight in GetLightsTo(ePassive))
            vLight.SetActive(true);

        var vNode = m_vPast.Active ? m_vPastAncientPassiveICONs[0] : m_vAncientPassiveICONs[(int)ePassive - 1];
        return vNode.Owner.Position;
    }

    private SceneObject[] GetLightsTo(KQ_InfluenceType ePassive)
    {
        if (ePassive == KQ_InfluenceType.Final)
            return m_vFinalglowTweenPosition;

        var vRing = m_vPast.Active ? m_vPastRing : m_vRings[(int)ePassive - 1];
        return vRing.m_vCategoryglowTweenPosition;
    }

    /// <summary>Shows the small map.</summary>
    private void CheckPastPage(
        KQ_CharacterDB vCharacter,
        KQ_InfluenceType eCategory,
        int iPosition,
        KQ_InfluenceType? ePassive
    )
    {
        m_vPastRing.Show(vCharacter, eCategory, iFirstIndex: 0, iSelected: iPosition, bSelectable: ePassive == null);
        m_vPastAncientPassiveICONs[0].CheckPassiveICON(vCharacter, eCategory, ePassive);
        m_vPastAncientPassiveICONs[1].CheckPassiveICON(vCharacter, KQ_InfluenceType.Final, ePassive);
    }

    /// <summary>Shows the complete map.</summary>
    private void CheckAfterPage(
        KQ_CharacterDB vCharacter,
        KQ_InfluenceType eCategory,
        int iPosition,
        KQ_InfluenceType? ePassive
    )
    {
        const int NoneSelected = -1;
        for (var eLineage = KQ_InfluenceType.Andarasa; eLineage < KQ_InfluenceType.Count; eLineage++)
        {
            m_vRings[(int)eLineage - 1]
                .Show(
                    vCharacter,
                    eLineage,
                    iFirstIndex: GetPointIndex(eLineage, 0),
                    iSelected: eLineage == eCategory ? iPosition : NoneSelected,
                    bSelectable: ePassive == null
                );
        }

        for (var i = 0; i < m_vAncientPassiveICONs.Length; i++)
            m_vAncientPassiveICONs[i].CheckPassiveICON(vCharacter, (KQ_InfluenceType)(i + 1), ePassive);
    }
}

/// <summary>A lineage on the map, with its five sets.</summary>
public class AncientRing : KQ_SimpleComp
{
    [Needed]
    public LocalizedLabel m_vName = null!;

    /// <summary>True to show the names of the sets as tooltips, if they are not shown elsewhere.</summary>
    public bool m_bNamesSets;

    /// <summary>The sets, by <see cref="KQ_ElementType"/>.</summary>
    public AncientNode[] m_vAncientCategoryGroupICONs = [];

    /// <summary>
    /// Lines from the sets to the passive skill. A line is shown if the skill of its set is unlocked.
    /// </summary>
    public Sprite[] m_vLines = [];

    /// <summary>Lights that move along the lines when the passive skill is unlocked.</summary>
    public SceneObject[] m_vCategoryglowTweenPosition = [];

    /// <summary>Shows the sets of a lineage, and the lines from those whose skills are unlocked.</summary>
    /// <param name="iFirstIndex">Index of the first set on the whole map.</param>
    /// <param name="iSelected">Element of the selected set, or -1.</param>
    /// <param name="bSelectable">True if the player can select a set here.</param>
    public void Show(
        KQ_CharacterDB vCharacter,
        KQ_InfluenceType eCategory,
        int iFirstIndex,
        int iSelected,
        bool bSelectable
    )
    {
        ResetLocalizeKEY(m_vName, AncientSets.GetLineageNameKey(eCategory));
        var iSetIDs = AncientSets.GetSetIDs(vCharacter, eCategory);
        for (var i = 0; i < iSetIDs.Length; i++)
        {
            var vProgress = vCharacter.GetAncientProgress(iSetIDs[i]);
            var vNode = m_vAncientCategoryGroupICONs[i];
            vNode.a_iIndex = iFirstIndex + i;
            vNode.ShowSet(vProgress, (KQ_ElementType)i, bSelectable, isSelected: i == iSelected);
            vNode.m_vTip.Text = m_bNamesSets ? AncientSets.GetAncientNameKEY(eCategory, i) : "";
            m_vLines[i].Owner.SetActive(vProgress.a_bLiberate);
            m_vLines[i].Colour = AncientSets.ColourOf((KQ_ElementType)i);
        }
    }
}

/// <summary>
/// A set or a passive skill on the map. The player can select sets on one page and passive skills on another. On the
/// wrong page, nodes are pale until their skill is unlocked.
/// </summary>
public class AncientNode : KQ_IndexCtrl
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    /// <summary>Mark on sets to which the player can offer tributes, or whose skill they can unlock.</summary>
    [Needed]
    public Sprite m_vAncientNewPoint = null!;

    [Needed]
    public SceneObject m_vSelected = null!;

    /// <summary>Shown on the set that the player has selected for the hero.</summary>
    [Needed]
    public SceneObject m_vApplied = null!;

    [Needed]
    public Tooltip m_vTip = null!;

    /// <summary>Material for skills that are not unlocked.</summary>
    public Material? m_vElementMat;

    /// <summary>Colours of the mark, by <see cref="KQ_NewPointColorType"/>.</summary>
    public Colour[] m_vAncientNewPointColor = [];

    // True for a passive skill.
    private bool m_bPassive;

    /// <summary>
    /// What the player can do for a set: offer tributes, or unlock its skill. The first value is not used.
    /// </summary>
    public enum KQ_NewPointColorType
    {
        item_color,
        Resources_color,
        Liberate_color,
    }

    /// <summary>
    /// Returns the colour of the dot that marks a set on the map, or null for no dot. The dot tells that the player can
    /// offer tributes, which are resources for the set, or that they can unlock the skill of the set.
    /// </summary>
    public static KQ_NewPointColorType? ResourcesNewPoint(KQ_AncientForce vForce)
    {
        var vCosts = AncientSets.FindLiberationCosts(vForce.a_iSetGroupID);
        if (vForce.a_bLiberate || vCosts == null)
            return null;

        for (var i = 0; i < vCosts.a_eMaterialIDs.Length; i++)
        {
            var hasTributes = Account.GetResources(vCosts.a_eMaterialIDs[i]) > 0;
            if (hasTributes && vForce.GetMissingAmount(i) > 0)
                return KQ_NewPointColorType.Resources_color;
        }

        var bCanUnlockAndPay = LiberateNewPoint(vForce, vCosts);
        return bCanUnlockAndPay ? KQ_NewPointColorType.Liberate_color : null;
    }

    /// <summary>Returns true if the player can unlock the skill and pay for it.</summary>
    public static bool LiberateNewPoint(KQ_AncientForce vForce, KQ_AncientSkillLiberateData vCosts) =>
        vForce.CanBeLiberated() && Account.a_lGold >= vCosts.a_lLiberateCost;

    /// <summary>Shows a set.</summary>
    /// <param name="bSelectable">True if the player can select sets on this page.</param>
    public void ShowSet(KQ_AncientForce vForce, KQ_ElementType eElement, bool bSelectable, bool isSelected)
    {
        CheckSubPageSprite(KQ_ResMGR.GetElementIconName(eElement), vForce.a_bLiberate, bSelectable, isSelected);
        m_vApplied.SetActive(vForce.a_bApplying);

        var eMark = ResourcesNewPoint(vForce);
        m_vAncientNewPoint.Owner.SetActive(eMark != null);
        m_vAncientNewPoint.Colour = m_vAncientNewPointColor[(int)(eMark ?? 0)];
    }

    /// <summary>Shows a passive skill.</summary>
    /// <param name="eSelected">The selected passive skill. Null if the player selects a set on this page.</param>
    public void CheckPassiveICON(KQ_CharacterDB vCharacter, KQ_InfluenceType ePassive, KQ_InfluenceType? eSelected)
    {
        m_bPassive = true;
        a_iIndex = (int)ePassive;
        CheckSubPageSprite(
            KQ_AncientForceSkillCtrl.GetSkillICONName(a_iIndex),
            bUnlocked: vCharacter.IsAncientPassive(ePassive),
            bSelectable: eSelected != null,
            isSelected: eSelected == ePassive
        );
    }

    public void OnNodeClick()
    {
        if (m_bPassive)
            KQ_AncientForceUI.Current?.OnPassiveClick(this);
        else
            KQ_AncientForceUI.Current?.OnPointClick(this);
    }

    /// <summary>
    /// Updates icon and button. The icon is grey while it is locked, and then hidden on pages where the player can't
    /// select it.
    /// </summary>
    private void CheckSubPageSprite(string strIcon, bool bUnlocked, bool bSelectable, bool isSelected)
    {
        m_vIcon.SpriteName = strIcon;
        m_vIcon.Material = bUnlocked ? null : m_vElementMat;
        m_vIcon.Alpha = bUnlocked || bSelectable ? 1 : 0;
        m_vButton.Usable = bSelectable;
        m_vButton.Chosen = bSelectable && isSelected;
        m_vSelected.SetActive(m_vButton.Chosen);
    }
}
