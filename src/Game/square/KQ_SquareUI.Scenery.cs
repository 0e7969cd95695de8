using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// The light of day and night, and the statue of the arena's champion.
public partial class KQ_SquareUI
{
    private const int FirstHourOfDay = 7;
    private const int LastHourOfDay = 18;
    private const float BloomByDay = 0.6f;
    private const float BloomByNight = 0.3f;

    /// <summary>The statue of the arena's champion.</summary>
    public KQ_ChampionSculptureCtrl? a_vChampionCTRL => PartOf<KQ_ChampionSculptureCtrl>(sculpture_pos);

    /// <summary>Changes the light of the town when the day or the night begins on the player's clock.</summary>
    public void ResetDayEffect()
    {
        var bIsDay = Time.DeviceNow.Hour is >= FirstHourOfDay and <= LastHourOfDay;
        if (!HasPart(morning) || !HasPart(night) || IsPartShown(morning) == bIsDay)
            return;

        ShowPart(morning, bIsDay);
        ShowPart(night, !bIsDay);
        m_v3DCameraHandle.OrNull()?.Get<Camera>().OrNull()?.BloomThreshold = bIsDay ? BloomByDay : BloomByNight;
    }

    /// <summary>
    /// Creates the statue of the champion. Its size and the height of its name depend on the champion's class.
    /// </summary>
    public void ResetChampionSculpture()
    {
        if (a_vChampionCTRL.OrNull() is not { } vStatue)
            return;

        if (KQ_ClassData.GetClassData(vStatue.a_eClassType) is not { } vClass)
            return;

        var vRecord = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        var vUnit = CreateModelOfStatue(vRecord.a_strSculptureModel, vStatue.Owner);
        if (!vUnit.Exists())
            return;

        var (fScale, fNameOffset) = SculptureSize(vStatue.a_eClassType);
        vStatue.ResetChampionSculture(vUnit as KQ_CharacterCtrl, vRecord, fScale, fNameOffset);
    }

    private KQ_UnitBase? CreateModelOfStatue(string? strModel, SceneObject vStatue)
    {
        // In the pose for menus, the hero stands still instead of getting ready to fight.
        var vModel = CreateInMenuPose(() => CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(strModel), vStatue));
        var vUnit = vModel.OrNull()?.Find<KQ_UnitBase>(alsoInactive: true);
        if (!vUnit.Exists())
            vModel.OrNull()?.Destroy();

        return vUnit;
    }

    private static (float Scale, float NameOffset) SculptureSize(KQ_ClassType eClass) =>
        eClass switch
        {
            KQ_ClassType.burster => (1.5f, 0f),
            KQ_ClassType.saber => (1.8f, -0.2f),
            KQ_ClassType.blade => (1.8f, 0f),
            _ => (1f, 0.3f),
        };

    /// <summary>
    /// Loads the arena's champion, and then their hero for the statue, if the town shows the champion.
    /// </summary>
    public IEnumerator LoadChampion(SceneObject? vWaitUI)
    {
        if (a_vChampionCTRL.OrNull() is not { } vStatue || !vStatue.UseChampionCtrl())
            yield break;

        yield return Start(Account.DoAPI_LOAD_ARENA_CHAMPION(vWaitUI, vResponse: null));

        // canParseRemain means that there is a champion whose hero the statue does not show yet.
        var bMustLoadHero = vStatue.Exists() && vStatue.canParseRemain;
        if (!bMustLoadHero)
            yield break;

        var onLoaded = CreateEventDelegate(this, nameof(ResetChampionSculpture));
        yield return Start(
            Account.DoAPI_LOAD_ARENA_CHAMPION_INFO($"{vStatue.a_btGameDB}", vStatue.a_lCharNo, vWaitUI, onLoaded)
        );
    }
}
