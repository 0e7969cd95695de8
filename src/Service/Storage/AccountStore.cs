using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>
/// The database file in a data folder, and its backup. Accounts are never deleted or overwritten here: a damaged
/// database is moved to a folder of its own.
/// </summary>
public sealed class AccountStore(string dataFolder)
{
    private readonly string file = Path.Combine(dataFolder, "service.db");
    private readonly string backup = Path.Combine(dataFolder, "spare.db");

    /// <summary>When the backup was made. Null if there is none, or the backup is damaged too.</summary>
    public DateTime? BackupDate => Database.IsSound(backup) ? File.GetLastWriteTime(backup) : null;

    /// <summary>
    /// Replaces the damaged database by its backup. Does nothing if a service is running on the folder.
    /// </summary>
    public void RestoreBackup() =>
        MoveDamagedFiles(includeBackup: false, createReplacement: () =>
            AtomicFile.Write(file, File.ReadAllBytes(backup))
        );

    /// <summary>
    /// Moves the damaged database and its backup away, so that the next service creates a new database. Does nothing if
    /// a service is running on the folder.
    /// </summary>
    public void StartOver() => MoveDamagedFiles(includeBackup: true, createReplacement: () => { });

    /// <summary>Opens the database, or creates it if the folder has never had one.</summary>
    /// <exception cref="ServiceException">The database is missing, damaged or newer than this program.</exception>
    internal Database Open()
    {
        // If there is a backup, there must be a database. A new, empty one would look as if all accounts were gone, and
        // would soon replace the backup too.
        var databaseFile = new FileInfo(file);
        bool isMissing = !databaseFile.Exists || databaseFile.Length == 0;
        if (isMissing && File.Exists(backup))
            throw new ServiceException(ServiceError.DamagedData, $"{file} is missing or empty.");
        try
        {
            return new Database(file, Schema.Migrations);
        }
        catch (SqliteException exception)
        {
            throw new ServiceException(ServiceException.ErrorOf(exception), $"{file}: {exception.Message}");
        }
    }

    /// <summary>Replaces the backup by a copy of the open database. If that fails, the old backup stays.</summary>
    internal void UpdateBackup(Database db)
    {
        try
        {
            db.CopyTo(backup);
        }
        catch (Exception exception) when (exception is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The spare copy of the database stays as it was: {exception.Message}");
        }
    }

    /// <summary>
    /// Moves the files of a damaged database to a folder of their own, instead of deleting them, and then creates what
    /// replaces them. Does nothing while a service is using the files.
    /// </summary>
    private void MoveDamagedFiles(bool includeBackup, Action createReplacement)
    {
        // No service can start until this method ends, so none opens files that are about to be moved.
        using var folderLock = ServiceProcess.TryLock(dataFolder);
        if (folderLock == null)
            return;

        string damagedFolder = Path.Combine(dataFolder, $"damaged-{DateTime.Now:yyyyMMdd-HHmmss-fff}");
        Directory.CreateDirectory(damagedFolder);

        // SQLite keeps recent changes in the last two files. They must not remain, because they would be added to the
        // next database of the same name.
        string[] databaseFiles = [file, file + "-wal", file + "-shm"];

        // Move the backup first. If the moves are interrupted, a backup without a database would count as damage at the
        // next start.
        string[] files = includeBackup ? [backup, .. databaseFiles] : databaseFiles;
        foreach (string source in files.Where(File.Exists))
            File.Move(source, Path.Combine(damagedFolder, Path.GetFileName(source)));
        createReplacement();
    }
}
