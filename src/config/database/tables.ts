/**
 * Describes the phone's database as SQL fragments, from which `createTables` builds its
 * statements. A table that is missing is created from `created` and `added` together; one that
 * exists gets the columns it lacks, then its missing indexes. Columns and indexes are compared by
 * name alone, so a changed type or default doesn't reach a column that a phone already has, and
 * one removed here stays in existing databases. `elog` and `elogedit` share `DUTY_ROWS`, which
 * keeps their columns alike.
 */
export type Table = {
  /**
   * Column declarations, split at every comma, with the first word as the name. A declaration can
   * therefore hold no comma of its own: `DECIMAL(10,2)` would be torn in two. Names are compared
   * with their case. In a new table this declaration wins over one in `added`; in an existing
   * table it is used only for a column that `added` doesn't name. So a new `elog` gets `logdate
   * INTEGER`, but an old one without the column gets `logdate INTEGER NOT NULL DEFAULT 0`, since
   * SQLite adds a NOT NULL column only with a default other than null.
   */
  created: string
  /** Columns that later builds have added. A database that lacks one of them gets it with this declaration. */
  added?: string
  /**
   * Each index's name with its columns: `agreedIdx` becomes `CREATE INDEX agreedIdx ON agreed
   * (peopleid, what, day)`. The name must be unique among all tables and indexes, and a new column
   * list under an old name doesn't reach a database that has the index. The statement follows the
   * table's missing columns, so it can use one just added, as `vinAssetidPeriodicIdx` does with
   * `vin`. The order of columns matters: those compared for equality stand before one read as a
   * range, like `day`. On a full phone a missing index doesn't stop the start.
   */
  indexes?: Record<string, string>
}

/** The rows of `elog`, and of `elogedit`, in which older versions kept a past day while it was edited. */
const DUTY_ROWS = {
  created: `
    peopleid INTEGER NOT NULL DEFAULT -1, logdate INTEGER, status INTEGER, starttime INTEGER,
    endtime INTEGER, eventstatus INTEGER, lat TEXT, lon TEXT, uploaded INTEGER, city TEXT, state TEXT,
    inspectiontime TEXT, defects TEXT, violation TEXT, reason TEXT NOT NULL DEFAULT '',
    odometer INTEGER, assetid INTEGER, inspectionassetid INTEGER, resolvedby TEXT, resolution TEXT,
    parts TEXT, timezone INTEGER NOT NULL DEFAULT 99, forceoff INTEGER, authority TEXT,
    driveodomedit INTEGER NOT NULL DEFAULT 0`,
  added: `
    logdate INTEGER NOT NULL DEFAULT 0, forceoff INTEGER NOT NULL DEFAULT 0, citydist TEXT,
    driveodomedit INTEGER NOT NULL DEFAULT 0, authority TEXT DEFAULT ''`,
}

/**
 * A column without a type keeps a number a number and a text a text. `fld1` to `fld5` are spare, except in `unscheduledstop` and
 * `routedetails`: their row types tell what stands there.
 */
export const TABLES: Record<string, Table> = {
  settings: { created: 'cfgid, value' },
  gpslog: {
    created: 'timestamp TEXT, lat, lon, src, timezone, accuracy, speed, bearing',
    added: 'currentduty TEXT, peopleid INT, assetid INT',
    indexes: { gpslogidxtimestamp: 'timestamp' },
  },
  clocklog: {
    created: `
      clockid, jobid, scheduleid, routedetailid, clockin, clockout, clockinlatlon, clockoutlatlon`,
  },
  jobs: {
    created: 'jobsjson TEXT',
    added: `
      routedata TEXT, daylist TEXT, activejobs TEXT, assetlist TEXT, jobrates TEXT,
      mobilesettings TEXT, colid TEXT, driverlist TEXT, elogdata TEXT, lte TEXT, eldsummary TEXT,
      joblistall TEXT`,
  },
  dbver: { created: 'ver TEXT' },
  clockdaylog: {
    created: 'clockid, clockin, clockout, clockinlatlon, clockoutlatlon, fld1, fld2, fld3, fld4, fld5',
    added: 'peopleid INTEGER, waived INTEGER',
  },
  signature: {
    created: `
      routedetailid, timesigned, signlat, signlon, filepath, jobcontact, pictureid, stopnotes,
      checknum, amountpaid, status, signed1, signed2, signed3, signed4, signed5, fld1, fld2, fld3,
      fld4, fld5`,
    added: `
      signed1 char(1), signed2 char(1), signed3 char(1), signed4 char(1), signed5 char(1),
      sigtype char(1), pictime, sigx, sigy, rectime, peopleid INTEGER`,
  },
  routedetails: {
    created: `
      routeid, routeodstart, routeodend, routetractorid, routetrailerid, fld1, fld2, fld3, fld4, fld5`,
    added: `
      routedata TEXT, vin TEXT, modemsn TEXT, distance TEXT, modemaddress TEXT, routecodriverid TEXT,
      speedsource TEXT, odometersource TEXT, codrivername TEXT, driverenteredvin TEXT,
      trucknumber TEXT, trucklicense TEXT, editedodometer TEXT, trailerlicense TEXT, trailervin TEXT,
      ltetrailernum TEXT`,
  },
  unscheduledstop: {
    created: 'jobid, routeid, stoptime, lat, lon, fld1, fld2, fld3, fld4, fld5',
    added: 'type TEXT, peopleid INTEGER',
  },
  newjob: {
    created: 'jobid, jobname, lat, lon, address, city, state, zip',
    added: 'jobdescription TEXT, commoditytype TEXT, email TEXT, peopleid INTEGER',
  },
  picture: {
    created: `
      jobid, scheduleid, routedetailid, pictime, mainpicid, mainpic, annotatepic, audiofile,
      mainpicuploaded, annotatepicuploaded, audiofileuploaded, lastupload TEXT`,
    added: 'peopleid INTEGER, lat, lon',
  },
  assetlog: {
    created: `
      assetid INT, peopleid INT, type, fuelgallons, odometer, logtime INT, fuelcost, notes, lat, lon,
      routeid INT, inspectitems TEXT, pictureid INT, dvirsigtime INT, resolvedby TEXT,
      resolution TEXT, parts TEXT, scheduletype TEXT, maindate INT, inspectionsummary TEXT,
      trailername TEXT`,
    added: 'assetid2 INT, trailerlicense TEXT, waived INTEGER',
  },
  jobratelog: {
    created: 'rateid, starttimer, stoptimer, startlat, startlon, stoplat, stoplon',
    added: 'peopleid INTEGER',
  },
  newassets: {
    created: 'assetid, assetname, assetmake, assetmodel, assetyear, assetinfo, assettype',
    added: 'peopleid INTEGER, waived INTEGER',
  },
  ownids: { created: 'localid INTEGER, ownid INTEGER' },
  zips: { created: 'zip, city, state, lat, lon, timezone, dst, coslat, sinlat, coslon, sinlon' },
  elogedit: DUTY_ROWS,
  elog: {
    ...DUTY_ROWS,
    indexes: {
      timeStatusElogIdx: 'peopleid, status, starttime',
      peopleIDStatusLogdateElogIdx: 'peopleid, status, logdate, starttime',
      logdateElogIdx: 'peopleid, logdate, uploaded',
      uploadedElogIdx: 'peopleid, uploaded, logdate',
    },
  },
  agreed: {
    created: 'peopleid INTEGER, what TEXT, day INTEGER, copy TEXT',
    indexes: { agreedIdx: 'peopleid, what, day' },
  },
  obddata: {
    created: 'obdtime, speed, rpm, modemsn, vin, dist, lat, lon, gpstime',
    added: `
      odometer TEXT, j1939 TEXT, j1708 TEXT, iosix TEXT, uploaded INTEGER,
      processed INTEGER NOT NULL DEFAULT 0, unassignedprocessed INTEGER NOT NULL DEFAULT 0,
      city TEXT NOT NULL DEFAULT '', state TEXT NOT NULL DEFAULT '', hours INTEGER NOT NULL DEFAULT 0,
      engine INTEGER NOT NULL DEFAULT -1, history INTEGER NOT NULL DEFAULT 0,
      historyseq INTEGER NOT NULL DEFAULT 0, historytime INTEGER NOT NULL DEFAULT 0`,
    indexes: { obdtimeIdx: 'obdtime' },
  },
  unassigneddriving: {
    created: `
      peopleid, starttime, endtime, totaltime, startdist, enddist, totaldist, startodometer,
      endodometer, vin, lat, lon, city, state, assignedstarttime INTEGER NOT NULL DEFAULT 0,
      avgspeed INTEGER NOT NULL DEFAULT 0`,
  },
  histdump: { created: 'rectime, histrec, uploaded' },
  hist: {
    created: 'rectime, plugintype, vin, speed, odometer, dist, ignition, obdtime, processed, lastobdtime',
  },
  sendqueue: {
    created: 'type, timesent, lat, lon, id, itemdate, email, cc',
    added: 'body TEXT, startdate INTEGER, enddate INTEGER, peopleid INTEGER',
  },
  firmware: { created: 'devicetype, fwtype, version, hex' },
  initodometer: {
    created: `
      peopleid INTEGER, calcodometer INTEGER, tractorid INTEGER, odometer INTEGER, distance INTEGER`,
  },
  enginetrans: {
    created: `
      vin, type INTEGER, assetid INTEGER, speed INTEGER, rpm INTEGER, histtime INTEGER,
      transtime INTEGER, recordtime INTEGER`,
    added: "peopleid INTEGER, uploaded INTEGER NOT NULL DEFAULT 0, datastream TEXT NOT NULL DEFAULT ''",
    indexes: { uploadedEnginetransIdx: 'uploaded' },
  },
  periodic: {
    created: `
      peopleid INTEGER, assetid INTEGER, histtime INTEGER, transtime INTEGER, recordtime INTEGER,
      iosixstr, firmware`,
    added: `
      vin TEXT, uploaded INTEGER NOT NULL DEFAULT 0, covered INTEGER NOT NULL DEFAULT 0,
      pluginmfg INTEGER NOT NULL DEFAULT 1`,
    indexes: {
      pidTranstimePeriodicIdx: 'peopleid, transtime',
      transtimePeriodicIdx: 'transtime',
      assetidTranstimePeriodicIdx: 'assetid, transtime',
      uploadedTranstimePeriodicIdx: 'uploaded, transtime',
      vinAssetidPeriodicIdx: 'vin, assetid',
    },
  },
  tickets: { created: 'peopleid INTEGER, timestamp INTEGER, notes TEXT, snapshot TEXT' },
  inspectionsig: { created: 'peopleid INTEGER, logtime INTEGER, sigfile TEXT' },
  manifestupdate: {
    created: `
      peopleid INTEGER, routeid INTEGER, tractorid INTEGER, trucklicense TEXT, trailerid INTEGER,
      shippingdoc TEXT`,
    added: `
      trucknumber TEXT, startodometeraobrd INTEGER, endodometeraobrd INTEGER, ltetrailernum TEXT,
      codrivername TEXT, codriverid TEXT`,
  },
  eventlog: {
    created: `
      peopleid INTEGER, rectime INTEGER, lat TEXT, lon TEXT, eventtype INTEGER, msg TEXT,
      freq INTEGER, uploaded INTEGER, logdate INTEGER`,
    added: `
      diagcode INTEGER, logdate INTEGER, assetid INTEGER, odometer INTEGER, enginehours TEXT,
      eventcode TEXT, extramsg TEXT`,
    indexes: { uploadedEventlogIdx: 'uploaded', peopleidEventlogIdx: 'peopleid, rectime' },
  },
  citylocation: { created: 'city TEXT, state TEXT, lat TEXT, lon TEXT, country TEXT, datetime INTEGER' },
  unassigned_reviewed: {
    created: 'peopleid INTEGER, assetname TEXT, starttime INTEGER, endtime INTEGER, reviewed INTEGER',
    added: 'assetid INTEGER',
  },
  sendarrival: {
    created: `
      id INTEGER PRIMARY KEY AUTOINCREMENT, peopleid INTEGER, jobid INTEGER, arrivaltime INTEGER,
      jobname TEXT, lat TEXT, lon TEXT, routeid INTEGER, routdetailid INTEGER`,
  },
  ecu: {
    created: `
      id INTEGER PRIMARY KEY AUTOINCREMENT, peopleid INTEGER, assetid INTEGER, ecutime INTEGER,
      lat TEXT, lon TEXT, kph INTEGER, rpm INTEGER`,
    added: 'bearing INTEGER NOT NULL DEFAULT 0',
  },
  seqevent: {
    created: `
      id INTEGER PRIMARY KEY AUTOINCREMENT, peopleid INTEGER, eldid TEXT, seqnum INTEGER,
      eventtime INTEGER, lat TEXT, lon TEXT, eventtype INTEGER, eventrec TEXT,
      uploaded INTEGER NOT NULL DEFAULT 0`,
  },
}
