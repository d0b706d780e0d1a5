/* How far this database has come; "wheeldb" keeps it. */
create table SCHEMA_VERSION (
  ONLY_ROW smallint default 1 not null,
  VERSION integer not null,
  DIGEST varchar(16),
  CHANGED timestamp,
  constraint PK_SCHEMA_VERSION primary key (ONLY_ROW));

/* The scripts of upgrade/ that it has taken. */
create table SCHEMA_UPGRADES (
  NAME varchar(60) not null,
  constraint PK_SCHEMA_UPGRADES primary key (NAME));
