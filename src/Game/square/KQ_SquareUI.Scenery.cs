using static Orvane.Game.KQ_SquareUI.KQ_SquareUIGroupType;

namespace Orvane.Game;

// Day and night, and the champion's statue.
public partial class KQ_SquareUI
{
    private const int FirstHourOfDay = 7,
        LastHourOfDay = 18;
    private const float BloomByDay = 0.6f,
        BloomByNight = 0.3f;

    public KQ_ChampionSculptureCtrl? a_vChampionCTRL => PartOf<KQ_ChampionSculptureCtrl>(sculpture_pos);

    public void ResetDayEffect()
    {
        var bDay = Time.DeviceNow.Hour is >= FirstHourOfDay and <= LastHourOfDay;
        if (!Has(morning) || !Has(night) || IsShowing(morning) == bDay)
            return;

        Show(morning, bDay);
        Show(night, !bDay);
        m_v3DCameraHandle.OrNull()?.Get<Camera>().OrNull()?.BloomThreshold = bDay ? BloomByDay : BloomByNight;
    }

    public void ResetChampionSculpture()
    {
        if (
            a_vChampionCTRL.OrNull() is not { } vStatue
            || KQ_ClassData.GetClassData(vStatue.a_eClassType) is not { } vClass
        )
        {
            return;
        }

        var vRecord = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(vClass);
        var vOBJ = CreateInMenuPose(() =>
            CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(vRecord.a_strSculptureModel), vStatue.Owner)
        );
        if (vOBJ.OrNull()?.Find<KQ_UnitBase>(alsoInactive: true).OrNull() is not { } vUnit)
        {
            vOBJ.OrNull()?.Destroy();
            return;
        }

        var (fScale, fDocking) = vStatue.a_eClassType switch
        {
            KQ_ClassType.burster => (1.5f, 0f),
            KQ_ClassType.saber => (1.8f, -0.2f),
            KQ_ClassType.blade => (1.8f, 0f),
            _ => (1f, 0.3f),
        };
        vStatue.ResetChampionSculture(vUnit as KQ_CharacterCtrl, vRecord, fScale, fDocking);
    }

    public IEnumerator LoadChampion(SceneObject? vWaitUI)
    {
        if (a_vChampionCTRL.OrNull() is not { } vStatue || !vStatue.UseChampionCtrl())
            yield break;

        yield return Start(Account.DoAPI_LOAD_ARENA_CHAMPION(vWaitUI, null));
        if (vStatue.Exists() && vStatue.canParseRemain)
        {
            var onLoaded = CreateEventDelegate(this, nameof(ResetChampionSculpture));
            yield return Start(
                Account.DoAPI_LOAD_ARENA_CHAMPION_INFO($"{vStatue.a_btGameDB}", vStatue.a_lCharNo, vWaitUI, onLoaded)
            );
        }
    }
}
