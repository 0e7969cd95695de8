namespace Orvane.Game;

/// <summary>A costume before and after it was raised or advanced.</summary>
public class KQ_CostumeRemodelingResultCtrl : CostumeUpgradeCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeRemodelingResultPopupUI;

    [Needed]
    public Label m_vTitle = null!,
        m_vBeforeTITLE = null!,
        m_vAfterTITLE = null!;

    [Needed]
    public Sprite m_vRays = null!;

    public void ResetCTRL(
        KQ_CostumeItem vITEM,
        Callback? vCloseDelegate,
        KQ_ItemGradeType eGrade,
        int iLevel,
        KQ_CostumeRemodelingType eRemodelingType
    )
    {
        (m_vITEM, m_vCloseDelegate) = (vITEM, vCloseDelegate);
        bool bAdvanced = eRemodelingType == KQ_CostumeRemodelingType.Advancement;
        Sounds.Play(bAdvanced ? "ui_reward" : "ui_forge_good");
        ResetFormatKEY(
            m_vTitle,
            bAdvanced ? "text_key_ui_costume_advanced" : "text_key_ui_costume_raised",
            vITEM.a_iUpgrade - iLevel
        );
        ResetFormatKEY(
            m_vBeforeTITLE,
            bAdvanced ? "text_key_ui_advancement_before" : "text_key_ui_costume_reinforce_before"
        );
        ResetFormatKEY(
            m_vAfterTITLE,
            bAdvanced ? "text_key_ui_advancement_after" : "text_key_ui_costume_reinforce_after"
        );
        ResetCostumeStatView(vITEM.CopyAt(eGrade, iLevel), vITEM);
        m_vRays.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vITEM.a_eGrade));
    }

    public void OnClose() => ExecDelegate(m_vCloseDelegate);
}
