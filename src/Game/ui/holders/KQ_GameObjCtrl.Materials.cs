namespace Orvane.Game;

// Material presets: "Renderer" forms act on given controllers, the singular on this object, the plural on all below it
// too.
public partial class KQ_GameObjCtrl
{
    private KQ_MaterialCtrl? OwnMaterials => Owner.Get<KQ_MaterialCtrl>();

    // PERF: asked for at every hit, so one list serves all.
    private List<KQ_MaterialCtrl> AllMaterials
    {
        get
        {
            var vCtrls = Client.State<List<KQ_MaterialCtrl>>();
            vCtrls.Clear();
            Owner.FindAll(vCtrls);
            return vCtrls;
        }
    }

    public void ChangeRendererMaterial(KQ_MaterialCtrl? vCtrl, int iSetID) => vCtrl.OrNull()?.ResetMaterials(iSetID);

    public void BackupRendererMaterial(KQ_MaterialCtrl? vCtrl) => vCtrl.OrNull()?.Backup();

    public void RestoreRendererMaterial(KQ_MaterialCtrl? vCtrl) => vCtrl.OrNull()?.Restore();

    public void ChangeRendererMaterials(KQ_MaterialCtrl?[]? vCtrls, int iSetID) =>
        Array.ForEach(vCtrls ?? [], vCtrl => ChangeRendererMaterial(vCtrl, iSetID));

    public void BackupRendererMaterials(KQ_MaterialCtrl?[]? vCtrls) =>
        Array.ForEach(vCtrls ?? [], BackupRendererMaterial);

    public void RestoreRendererMaterials(KQ_MaterialCtrl?[]? vCtrls) =>
        Array.ForEach(vCtrls ?? [], RestoreRendererMaterial);

    public void ChangeMaterial(int iSetID) => ChangeRendererMaterial(OwnMaterials, iSetID);

    public void BackupMaterial() => BackupRendererMaterial(OwnMaterials);

    public void RestoreMaterial() => RestoreRendererMaterial(OwnMaterials);

    public void ChangeMaterials(int iSetID)
    {
        foreach (var vCtrl in AllMaterials)
            vCtrl.ResetMaterials(iSetID);
    }

    public void BackupMaterials() => AllMaterials.ForEach(static vCtrl => vCtrl.Backup());

    public void RestoreMaterials() => AllMaterials.ForEach(static vCtrl => vCtrl.Restore());

    /// <summary>Changes to the preset and makes it the look that is restored later.</summary>
    public void ReplaceMaterial(int iSetID)
    {
        ChangeMaterial(iSetID);
        BackupMaterial();
    }

    public void ReplaceMaterials(int iSetID)
    {
        ChangeMaterials(iSetID);
        BackupMaterials();
    }
}
