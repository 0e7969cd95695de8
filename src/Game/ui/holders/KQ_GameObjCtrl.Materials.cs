namespace Orvane.Game;

// Changes the materials of models. Methods with "Renderer" in their names change the given components. "…Material"
// changes this object, and "…Materials" changes all objects below it, too.
public partial class KQ_GameObjCtrl
{
    private KQ_MaterialCtrl? OwnMaterials => Owner.Get<KQ_MaterialCtrl>();

    // PERF: each hit uses this, so all objects share one list.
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

    /// <summary>Changes the material for good: <see cref="RestoreMaterial"/> does not undo it.</summary>
    public void ReplaceMaterial(int iSetID)
    {
        ChangeMaterial(iSetID);
        BackupMaterial();
    }

    /// <summary>Changes the materials for good: <see cref="RestoreMaterials"/> does not undo it.</summary>
    public void ReplaceMaterials(int iSetID)
    {
        ChangeMaterials(iSetID);
        BackupMaterials();
    }
}
